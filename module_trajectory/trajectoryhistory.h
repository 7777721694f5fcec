#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/tree/losses.h"

namespace zeb::trajectory {

/// The savepoint types "trajectory", an archive in memory with the entry that a project file has for the results, and
/// "trajectorypath", the paths that the user has laid out.
class TrajectoryHistory
{
public:
    TrajectoryHistory();
    ~TrajectoryHistory();
    TrajectoryHistory(const TrajectoryHistory&) = delete;
    TrajectoryHistory& operator=(const TrajectoryHistory&) = delete;

private:
    void nameLosses(const zeb::main::Event* event);
    void restore(const zeb::main::Event* event);
    void elementRemoved(const zeb::main::Event* event);

    const zeb::scene::LossTeller m_LostResults;
    const zeb::scene::LossTeller m_LostSavepoints;
};

} // namespace zeb::trajectory
