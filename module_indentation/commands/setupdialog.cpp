/*
 * Asks the user for a grid job and passes the command the dialog composes to the overseer as text.
 * The toolbar entry comes in through createDialog() without a job, other callers may bring one to
 * start from.
 */
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "module_indentation/commands/startindentation.h"
#include "module_indentation/gui/indentationgui.h"

using zeb::indentation::JobPointer;
using zeb::log::warn;
using zeb::scene::_GlobalScene;

namespace zeb::commands::indentation {

namespace {

// A handle that is not null does not prove that its element is still in the scene, so the scene is
// asked too.
bool isInScene(const zeb::collision::ElementHandle& element)
{
    return element && _GlobalScene()->isExisting(element.get());
}

} // namespace

void StartIndentation::createDialog(QAction*, zeb::main::CommandGUIDescriptor*)
{
    showSetupDialog(nullptr);
}

void StartIndentation::showSetupDialog(const JobPointer& job)
{
    if (_GlobalScene()->isTransformLocked())
        return warn("The models cannot be moved while a calculation is running");
    if (job && !(isInScene(job->getStaticElement()) && isInScene(job->getMovingElement())))
        return warn("selected model is not available");

    // The text outlives the dialog, which must be gone before the command runs; after a cancel it
    // stays empty and nothing starts.
    QString command;
    {
        zeb::gui::indentation::IndentationGUI dialog(job);
        if (dialog.exec() == QDialog::Accepted)
            command = dialog.getCommand();
    }
    // The scene is itself again only now.
    if (!command.isEmpty())
        zeb::main::Overseer::executeNativeCommand(command);
}

} // namespace zeb::commands::indentation
