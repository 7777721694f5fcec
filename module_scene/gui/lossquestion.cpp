/*
 * Tells the user what a change of the scene costs, either as a question beforehand or as a line in
 * the console.
 */
#include "module_scene/gui/lossquestion.h"

#include "kernel/gui/confirm.h"
#include "kernel/main/overseer.h"
#include "module_scene/tree/losses.h"

namespace zeb::gui {

bool confirmLosses(const QString& title, const QStringList& losses)
{
    // An empty list ends the expression here, so callers need not check it before they ask.
    return losses.isEmpty() || confirm(nullptr, title,
                                       QObject::tr("This will be lost, because it will not fit the changed scene:\n"
                                                   "%1.\n\nDo you want to go on?")
                                           .arg(zeb::scene::joinTexts(losses)));
}

void announceLosses(const QStringList& losses)
{
    // Otherwise the console would get a line with nothing after the colon.
    if (!losses.isEmpty())
        zeb::main::Overseer::getOutputConsole()->appendText(
            QObject::tr("Lost with this change of the scene: %1").arg(zeb::scene::joinTexts(losses)));
}

} // namespace zeb::gui
