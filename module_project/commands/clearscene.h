#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"

namespace zeb::commands::project {

/// Begins a new, empty project. It asks nothing; only its menu entry offers to save first.
class ClearScene : public zeb::main::Command
{
public:
    static const QString CommandName;

    explicit ClearScene(bool hasEntry = true);
    ~ClearScene() override;

    void execute() override;

private:
    class AskThread;

    void createEntry();
    static void askForSave(QAction* action, zeb::main::CommandGUIDescriptor* entry);
    void structureLockChanged(const zeb::main::Event* event);
};

} // namespace zeb::commands::project
