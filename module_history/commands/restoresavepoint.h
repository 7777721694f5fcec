#pragma once

#include "kernel/main/command/command.h"

namespace zeb::commands::history {

class RestoreSavepoint : public zeb::main::Command
{
public:
    RestoreSavepoint();
    void execute() override;

    /// No types means all.
    static QString getCommandString(const QString& name, const QStringList& types);
};

} // namespace zeb::commands::history
