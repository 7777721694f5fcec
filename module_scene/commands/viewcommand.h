#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"

#include <QPointer>

namespace zeb::gui {
class ScenePanel;
}

namespace zeb::commands::scene {

/// Aims the camera of the active view, and is disabled while there is none.
class ViewCommand : public zeb::main::Command
{
public:
    ~ViewCommand() override;

    void execute() override;

protected:
    ViewCommand(zeb::main::CommandDescriptor* descriptor, zeb::main::CommandGUIDescriptor* entry);

    /// On the application thread, whatever the mode of the run.
    virtual void aim(zeb::gui::ScenePanel& panel) = 0;

private:
    void scenePanelChanged(const zeb::main::Event* event);

    /// Application thread only.
    QPointer<zeb::gui::ScenePanel> mp_ActivePanel;
};

} // namespace zeb::commands::scene
