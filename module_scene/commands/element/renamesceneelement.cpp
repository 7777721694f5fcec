/*
 * Gives a scene element a new name, either the focused element or one named in the arguments.
 * readNames turns both parameter sets into a pair of current and new name, so execute treats them
 * alike. execute looks the element up, tests the new name step by step and, at the first failed
 * test, warns and leaves the element as it was. Listeners hear of the change through an event once
 * the name is set.
 */
#include "module_scene/commands/element/renamesceneelement.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <QRegularExpression>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::scene {

namespace {

const bool m_registered = ModuleScene::ModuleSceneFactory::registerCommand<RenameSceneElement>();

} // namespace

const char* const RenameSceneElement::CommandName = "renamesceneelement";

RenameSceneElement::RenameSceneElement()
    : SceneCommand(new CommandDescriptor("Renames a scene element", CommandName), nullptr)
{
    // readNames tells the two sets apart by the ids 0 and 1, so both places have to change
    // together.
    ParameterSet focused(0, QString());
    focused.addParameter(new Parameter<QString>("name", "The new name of the selected sceneelement"));
    ParameterSet named(1, QString());
    named.addParameter(new Parameter<QString>("currentname", "The current name of a sceneelement"));
    named.addParameter(new Parameter<QString>("newname", "The new name of the sceneelement"));
    getParameterSets() = {focused, named};
}

QString RenameSceneElement::getCommandString(const QString& newName)
{
    return QString("%1(%2)").arg(CommandName, newName);
}

QString RenameSceneElement::getCommandString(const QString& currentName, const QString& newName)
{
    // One call of arg fills all places at once, so a "%2" within the current name stays plain
    // text.
    return QString("%1(%2,%3)").arg(CommandName, currentName, newName);
}

bool RenameSceneElement::isAllowed(const QString& name)
{
    // Looks for one character outside the permitted groups: "Part_2-b" passes, "a,b" does not. An
    // empty name passes too, which is why execute tests for that separately.
    static const QRegularExpression forbidden(R"([^\p{L}\p{N}\p{M} _-])");
    return !name.contains(forbidden);
}

bool RenameSceneElement::readNames(QString& currentName, QString& newName) const
{
    if (getSelectedID() != 0 && getSelectedID() != 1) {
        warn("ParameterSet failure");
        return false;
    }
    const ParameterSet* const set = getSelectedParameterSet();
    // Set 0 carries just the new name. The focused element lends its own name as the current one,
    // and execute finds the element again by it.
    if (getSelectedID() == 0) {
        const auto element = getFocusedElement();
        if (!element) {
            warn("no element selected");
            return false;
        }
        currentName = element->getName();
    }
    const bool isRead = getSelectedID() == 0 ? readParameters(set, newName) : readParameters(set, currentName, newName);
    if (!isRead)
        warn("Parameter failure");
    return isRead;
}

void RenameSceneElement::execute()
{
    QString currentName;
    QString newName;
    if (!readNames(currentName, newName))
        return;
    const auto element = _GlobalScene()->getSceneElement(currentName);
    if (!element) {
        warn(QObject::tr("Sceneelement '%1' not found").arg(currentName));
    } else if (newName.trimmed().isEmpty()) {
        warn(QObject::tr("Cannot rename element '%1', because the new name is empty.").arg(currentName));
    } else if (!_GlobalScene()->isNameAvailable(newName)) {
        // Here arg replaces %0 and %1 in order, the lowest number first.
        warn(QObject::tr("Cannot rename element from '%0' to '%1', because it already exists")
                 .arg(currentName, newName));
    } else if (!isAllowed(newName)) {
        warn(QObject::tr("Cannot rename element from '%0' to '%1', because an invalid character was found.")
                 .arg(currentName, newName));
    } else {
        // The name is set as given: trimming serves the test for emptiness alone, so blanks at its
        // ends stay.
        element->setName(newName);
        // The scene notes the changes of elements that are stored whole; of the root only the name is.
        if (element == _GlobalScene()->getRootNode())
            _GlobalScene()->setChanged(true);
        // Fired last, so that listeners already read the new name.
        fire(zeb::events::SCENE_ELEMENTS_RENAMED, element.get());
    }
}

} // namespace zeb::commands::scene
