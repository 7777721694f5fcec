#pragma once

#include "kernel/main/command/greying.h"

namespace zeb::commands::project {

/// Begins a new, empty project. It asks nothing; only its menu entry offers to save first.
class ClearScene : public zeb::main::Command
{
public:
    static const QString CommandName;

    explicit ClearScene(bool hasEntry = true);

    void execute() override;

private:
    class AskThread;

    void createEntry();
    static void askForSave(QAction* action, zeb::main::CommandGUIDescriptor* entry);

    zeb::main::Greying m_Greying;
};

} // namespace zeb::commands::project
