#pragma once

#include "kernel/main/command/command.h"

#include <memory>

class QAction;

namespace zeb::indentation {
class GridJob;
}

namespace zeb::commands::indentation {

/// Builds a grid of placements for two models or groups, and has them all tried.
class StartIndentation : public zeb::main::Command
{
public:
    static constexpr char CommandName[] = "startindentation";

    StartIndentation();

    void execute() override;

    /// Asks the user, and starts what was asked for. With a job, the dialog opens as that one was set up.
    static void showSetupDialog(const std::shared_ptr<zeb::indentation::GridJob>& job);

private:
    void createDialog(QAction* action, zeb::main::CommandGUIDescriptor* entry);
};

} // namespace zeb::commands::indentation
