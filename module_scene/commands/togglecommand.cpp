/*
 * Carries what commands that switch a property of the focused element have in common. A subclass
 * supplies toggle(), which changes the element, and showState(), which brings the entries in line
 * with it. Running the command, a change of focus and the two events named in Look all end in
 * showState(), so the entries follow the element whichever way it was changed.
 */
#include "module_scene/commands/togglecommand.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"

using namespace zeb::main;
using zeb::scene::SceneElement;

namespace zeb::commands::scene {

namespace {

CommandGUIDescriptor* createEntry(CommandGUIDescriptor::GUIFLAG flag, const QString& group, int position,
                                  const char* name, const QString& text, const char* icon)
{
    return new CommandGUIDescriptor(flag, group, position, name, text,
                                    new QIcon(QString(":/module_scene/image/%1.png").arg(icon)));
}

} // namespace

ToggleCommand::ToggleCommand(const Look& look)
    : SceneCommand(new CommandDescriptor(look.description, look.name),
                   createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Element"), look.toolBarPosition, look.name,
                               look.description, look.icon))
{
    // The tool bar entry is the only one at this point, so it alone gets the shortcut.
    getCommandGUIDescriptors().front()->setShortcut(QKeySequence(look.shortcut));
    getCommandGUIDescriptors().push_back(createEntry(CommandGUIDescriptor::CONTEXTMENU, "scenetree",
                                                     look.contextMenuPosition, look.name, look.description, look.icon));
    setCheckable(true);
    disableCommand(true);
    // One handler serves both events, because showState() is given the element and can read the
    // state from it.
    listen(this, look.shownEvent, &ToggleCommand::propertyChanged);
    listen(this, look.hiddenEvent, &ToggleCommand::propertyChanged);
}

void ToggleCommand::execute()
{
    if (const auto element = getFocusedElement())
        toggle(*element);
    else
        refuse(QObject::tr("No selected element"));
    // The click has changed the mark already, whatever came of it.
    showState(getFocusedElement().get());
}

void ToggleCommand::updateText(const QString& text)
{
    // Covers the tool bar button and the context menu entry alike, so their texts cannot drift
    // apart.
    for (CommandGUIDescriptor* entry : getCommandGUIDescriptors())
        entry->setText(text);
}

void ToggleCommand::focusChanged()
{
    // Passes null when nothing is focused, which an implementation of showState() has to accept.
    showState(getFocusedElement().get());
}

void ToggleCommand::propertyChanged(const Event* event)
{
    const auto element = getFocusedElement();
    // The data of the event is compared as an address and not dereferenced. Changes to elements
    // other than the focused one are ignored, as the entries do not show them.
    if (element && element.get() == event->getData())
        showState(element.get());
}

} // namespace zeb::commands::scene
