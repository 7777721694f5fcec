#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/running/stateplace.h"

namespace zeb::commands::history {

class CreateSavepoint : public zeb::main::Command, public zeb::main::StateCommand
{
public:
    CreateSavepoint();
    void execute() override;

    /// No types means all that are registered; without a name date and time make one.
    static QString getCommandString(const QString& name, const QStringList& typeNames);
};

} // namespace zeb::commands::history
