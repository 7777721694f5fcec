/*
 * Builds a menu descriptor from a command name, a position, a text, an icon name and a shortcut,
 * so that callers need not spell out the menu.
 */
#pragma once

#include "kernel/main/command/commandguidescriptor.h"
#include "module_diagram/gui/icon.h"

namespace zeb::commands::diagram {

/// In the menu "Diagram".
inline zeb::main::CommandGUIDescriptor* createMenuEntry(const QString& command, int position, const QString& text,
                                                        const QString& icon, const QString& shortcut)
{
    using zeb::main::CommandGUIDescriptor;
    auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Diagram"), position, command,
                                                 text, new QIcon(zeb::diagram::getIcon(icon)));
    // A text such as "Ctrl+D, Ctrl+M" is one sequence of two strokes, not two alternative
    // shortcuts.
    entry->setShortcut(QKeySequence(shortcut));
    return entry;
}

} // namespace zeb::commands::diagram
