/*
 * Declares the command that deletes a savepoint by name, and the builder of its text.
 */
#pragma once

#include "kernel/main/command/command.h"

namespace zeb::commands::history {

class DeleteSavepoint : public zeb::main::Command
{
public:
    DeleteSavepoint();
    void execute() override;

    static QString getCommandString(const QString& name);
};

} // namespace zeb::commands::history
