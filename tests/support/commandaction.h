#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"

#include <QCoreApplication>

namespace zeb::test {

/// The action of a command's n-th entry, with all changes that were posted to it.
inline QAction* actionOf(const QString& command, int n = 0)
{
    QCoreApplication::processEvents();
    const auto& entries = zeb::main::ModuleManager::getCommand(command)->getCommandGUIDescriptors();
    return (*std::next(entries.begin(), n))->getQAction();
}

} // namespace zeb::test
