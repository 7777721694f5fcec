/*
 * Deletes the focused element, or all selected ones, once the user has agreed. The button and the
 * context menu lead to useSelectedElement(), which asks and then sends the command as text with
 * the element's name; for a command started by name, mayStart() asks only if more would be lost
 * than was named. execute() finds the element by that name and leaves the work to Removal. Focus
 * and structure lock together decide when the entries are enabled.
 */
#include "module_scene/commands/element/removesceneelement.h"

#include "kernel/gui/confirm.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/commands/element/removal.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::util::ParameterStringAnalyzer;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<RemoveSceneElement>();

/// What the element stands for, or itself.
SceneElement::List getChosen(const ZPointer<SceneElement>& element)
{
    if (element->getTypeName() == MultipleElementsSelection::TypeName)
        return _GlobalScene()->getSelectedElements();
    return {element};
}

bool confirmRemoval(const SceneElement::List& chosen, const QStringList& losses)
{
    // Only a single element is asked for by name; for several the question gives their number.
    QString question =
        chosen.size() == 1
            ? QObject::tr("Are you sure you want delete the element with name '%1'?").arg(chosen.front()->getName())
            : QObject::tr("Are you sure you want delete the %1 selected elements?").arg(chosen.size());
    if (!losses.isEmpty())
        question += "\n\n" + QObject::tr("This will be lost too:") + '\n' + joinTexts(losses) + '.';
    return zeb::gui::confirm(nullptr, QObject::tr("Delete element"), question);
}

} // namespace

const char* const RemoveSceneElement::CommandName = "removesceneelement";

// The base class gets no entry, because the two entries are made below.
RemoveSceneElement::RemoveSceneElement()
    : SceneCommand(new CommandDescriptor("Deletes a scene element", CommandName), nullptr)
{
    const auto addEntry = [this](CommandGUIDescriptor::GUIFLAG flag, const QString& group) {
        auto* const entry = new CommandGUIDescriptor(flag, group, 30, CommandName, QObject::tr("Delete active element"),
                                                     new QIcon(":/module_scene/image/delete.png"));
        // A click goes straight to the question about the focused element, in place of a form that
        // asks for a name.
        entry->setGUIOpenFunction([this](auto...) { useSelectedElement(); });
        getCommandGUIDescriptors().push_back(entry);
    };
    addEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Element"));
    addEntry(CommandGUIDescriptor::CONTEXTMENU, "scenetree");
    getCommandGUIDescriptors().front()->setShortcut(QKeySequence("Shift+Delete"));
    // Greyed from the start, until focusChanged() finds an element that can be removed.
    disableGUIDescriptors(getCommandGUIDescriptors(), true);

    ParameterSet set(0, QString());
    set.addParameter(new Parameter<QString>("name", "Name of an element"));
    getParameterSets() = {set};
    // One handler does for both events, since the event's data says whether the structure is
    // locked.
    listen(this, zeb::events::SCENE_STRUCTURE_LOCKED, &RemoveSceneElement::structureLockChanged);
    listen(this, zeb::events::SCENE_STRUCTURE_UNLOCKED, &RemoveSceneElement::structureLockChanged);
}

void RemoveSceneElement::useSelectedElement()
{
    const auto element = getFocusedElement();
    if (!element)
        return;
    const SceneElement::List chosen = getChosen(element);
    // This Removal lives only for the question. execute() makes its own, from the scene as it is
    // by then.
    if (confirmRemoval(chosen, Removal(chosen).findLosses()))
        Overseer::executeNativeCommand(
            QString("%1(%2)").arg(CommandName, zeb::util::quoteArgument(element->getName())));
}

/// Whoever types the name of an element means that one, but may not know what goes along.
bool RemoveSceneElement::mayStart(const QString& arguments)
{
    // Trimmed before the quotes come off, so blanks around the argument go, while those inside the
    // quotes stay part of the name.
    const auto element = _GlobalScene()->getSceneElement(ParameterStringAnalyzer::unquote(arguments.trimmed()));
    // An unknown name is let through, so that execute() reports it.
    if (!element)
        return true;
    const SceneElement::List chosen = getChosen(element);
    const QStringList losses = Removal(chosen).findLosses();
    return losses.isEmpty() || confirmRemoval(chosen, losses);
}

void RemoveSceneElement::execute()
{
    if (getSelectedID() != 0)
        return warn("Invalid parameterset specified!");
    QString name;
    if (!readParameters(getSelectedParameterSet(), name))
        return warn(QObject::tr("Parameter failure"));
    const auto element = _GlobalScene()->getSceneElement(name);
    if (!element)
        return warn(QObject::tr("Sceneelement '%1' not found").arg(name));
    const SceneElement::List chosen = getChosen(element);
    if (chosen.empty())
        return refuse(QObject::tr("No selected element"));
    // The selection is emptied first, so that it does not hold on to elements that are about to
    // leave.
    if (element->getTypeName() == MultipleElementsSelection::TypeName) {
        const SceneElement::List none;
        fire(zeb::events::SCENE_ELEMENTS_SELECTION, &none);
    }
    Removal(chosen).run();
}

void RemoveSceneElement::focusChanged()
{
    // While the structure is locked, a change of focus must not enable the command again.
    // structureLockChanged() calls this method after the lock to catch up.
    if (m_StructureLocked)
        return;
    const auto element = getFocusedElement();
    const bool canRemove = element && element->getTypeName() != SceneCoordinateSystem::TypeName;
    // The command itself stays usable by name whatever has the focus; only the entries are greyed.
    // This also lifts the block that the structure lock set, and comes first so that the state of
    // the entries is decided last.
    disableCommand(false);
    disableGUIDescriptors(getCommandGUIDescriptors(), !canRemove);
}

void RemoveSceneElement::structureLockChanged(const Event* event)
{
    // Stored before focusChanged() is called, which would otherwise still see the lock and return
    // at once. Both events must carry a bool as their data.
    m_StructureLocked = *static_cast<const bool*>(event->getData());
    if (m_StructureLocked)
        disableCommand(true);
    else
        focusChanged();
}

} // namespace zeb::commands::scene
