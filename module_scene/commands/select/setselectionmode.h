#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/form/parameterpanelfactory.h"

#include <QActionGroup>
#include <QPointer>

#include <vector>

namespace zeb::commands::scene {

/// Decides what a click in the view selects. Its buttons follow clicks, not command strings.
class SetSelectionMode : public zeb::main::Command
{
public:
    static const char* const CommandName;

    SetSelectionMode();
    ~SetSelectionMode() override;
    void execute() override;

    /// For a module with a selection mode of its own: its button and those of this command exclude
    /// each other. The action stays the caller's. Application thread.
    static void registerActionForGroup(QAction* action);

private:
    static QList<QPointer<QAction>> m_RegisteredActions;

    zeb::main::ComboBoxParameterPanelFactory m_ModePanelFactory;
    QPointer<QActionGroup> mp_ActionGroup;
    /// The scene's number for each value of "mode"; empty until the first run.
    std::vector<unsigned int> m_SceneModes;
};

} // namespace zeb::commands::scene
