/*
 * Declares the command that restores a savepoint, together with the question that can precede it.
 */
#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/running/startbyhand.h"
#include "kernel/main/running/stateplace.h"

namespace zeb::commands::history {

class RestoreSavepoint : public zeb::main::Command, public zeb::main::StartQuestion, public zeb::main::StateCommand
{
public:
    RestoreSavepoint();
    // False only when the user declines; an unknown savepoint gives true.
    bool mayStart(const QString& arguments) override;
    void execute() override;

    /// No types means all.
    static QString getCommandString(const QString& name, const QStringList& types);
};

} // namespace zeb::commands::history
