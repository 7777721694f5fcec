#pragma once

#include "kernel/main/command/command.h"
#include "module_history/savepoint.h"

namespace zeb::commands::history {

class RenameSavepoint : public zeb::main::Command
{
public:
    RenameSavepoint();
    void execute() override;

    /// Means this very savepoint, also when an older one has the same name.
    static QString getCommandString(const zeb::history::Savepoint& savepoint, const QString& newName);
};

} // namespace zeb::commands::history
