/*
 * Decides by the keyboard focus whether a key goes to the report or starts a command. Qt first
 * offers a key as ShortcutOverride, and accepting that makes it an ordinary key press. Keys with a
 * modifier pass this stage and arrive at an action as Shortcut, where the filter swallows them if
 * the focus is inside the widget.
 */
#include "module_diagram/gui/keyclaim.h"

#include "kernel/main/command/command.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/running/macrorecorder.h"

#include <QApplication>
#include <QKeyEvent>

using namespace zeb::main;

namespace zeb::diagram {

namespace {

/// These menus deal with files and documents, and whatever only opens a window changes nothing.
bool actsOnScene(const CommandGUIDescriptor& entry)
{
    const QStringList menus{QObject::tr("File"), QObject::tr("Project"), QObject::tr("Diagram")};
    if (entry.getGUIFlag() == CommandGUIDescriptor::MENU && menus.contains(entry.getGroup()))
        return false;
    return !dynamic_cast<const Unrecorded*>(ModuleManager::getCommand(entry.getCommandName()));
}

} // namespace

KeyClaim::KeyClaim(QWidget* widget)
    : QObject(widget)
    , mp_Widget(widget)
{
    widget->installEventFilter(this);
    // Actions are chosen once, here, so one that gets its shortcut later is not filtered.
    for (Module* const module : ModuleManager::getModules())
        for (CommandGUIDescriptor* const entry : module->getGUIDescriptions())
            if (!entry->getQAction()->shortcut().isEmpty() && actsOnScene(*entry))
                entry->getQAction()->installEventFilter(this);
}

bool KeyClaim::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != mp_Widget) {
        // The event is sent to the action and does not tell where the key was typed, so the focus
        // has to.
        const QWidget* const typedInto = QApplication::focusWidget();
        return event->type() == QEvent::Shortcut && (typedInto == mp_Widget || mp_Widget->isAncestorOf(typedInto));
    }
    if (event->type() != QEvent::ShortcutOverride)
        return false;
    // Letters, and keys such as Delete, belong to what is chosen in the report.
    const auto modifiers = static_cast<const QKeyEvent*>(event)->modifiers();
    // Shift alone still counts as plain, so capital letters stay with the report.
    const bool isPlain = !(modifiers & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
    event->setAccepted(isPlain);
    return isPlain;
}

} // namespace zeb::diagram
