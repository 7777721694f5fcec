/*
 * Adds a checkable button to a command's row. It stays disabled until commandStarted() runs, and
 * each toggle hands the new state to the function that was given to the constructor.
 */
#include "module_trajectory/gui/playtrajectorywidget.h"

#include <QGridLayout>
#include <QPushButton>

namespace zeb::gui::trajectory {

PlayTrajectoryWidget::PlayTrajectoryWidget(zeb::main::Command* command, const std::function<void(bool)>& setPaused)
    : DefaultCommandWidget(command)
    , mp_PauseButton(new QPushButton(tr("Pause")))
{
    mp_PauseButton->setCheckable(true);
    mp_PauseButton->setEnabled(false);
    connect(mp_PauseButton, &QPushButton::toggled, setPaused);
    static_cast<QGridLayout*>(layout())->addWidget(mp_PauseButton, 0, 3);
}

void PlayTrajectoryWidget::commandStarted()
{
    mp_PauseButton->setEnabled(true);
}

} // namespace zeb::gui::trajectory
