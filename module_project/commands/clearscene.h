#pragma once

#include "kernel/main/command/greying.h"
#include "kernel/main/running/startbyhand.h"

namespace zeb::commands::project {

/// Begins a new, empty project. Whoever starts it by hand is offered to save first; a script is not.
class ClearScene : public zeb::main::Command, public zeb::main::StartQuestion
{
public:
    static const QString CommandName;

    explicit ClearScene(bool hasEntry = true);

    bool mayStart(const QString& arguments) override;
    void execute() override;

private:
    class AskThread;

    void createEntry();
    static void askForSave(QAction* action, zeb::main::CommandGUIDescriptor* entry);

    zeb::main::Greying m_Greying;
};

} // namespace zeb::commands::project
