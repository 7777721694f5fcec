#pragma once

#include "kernel/main/window/defaultcommandwidget.h"

#include <functional>

namespace zeb::gui::trajectory {

/// The row of a playback, with "Pause" beside "Stop".
class PlayTrajectoryWidget : public zeb::main::DefaultCommandWidget
{
    Q_OBJECT
public:
    /// The function may be called after the command is gone.
    PlayTrajectoryWidget(zeb::main::Command* command, const std::function<void(bool)>& setPaused);

    void commandStarted() override;

private:
    QPushButton* mp_PauseButton;
};

} // namespace zeb::gui::trajectory
