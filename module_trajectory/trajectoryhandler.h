#pragma once

#include "module_collision/groups/collisiongroups.h"
#include "module_history/savepoint.h"
#include "module_trajectory/results/advancedtrajectoryinfo.h"
#include "module_trajectory/results/trajectoryinfo.h"

#include <atomic>

namespace zeb::io {
class ZTarFile;
}

namespace zeb::trajectory {

class TrajectoryHistory;

/// The two results and which of them is current. It takes over what calculations deliver, keeps the results in step
/// with the scene and its contacts, and tells the collision module which models move together.
///
/// Any thread; events are fired on the caller's.
class TrajectoryHandler
{
public:
    /// Commands and files may set other values; then neither result is current.
    enum MODE : int { SIMPLE = 0, ADVANCED = 1 };

    /// Made when the module starts.
    static TrajectoryHandler* getInstance();
    ~TrajectoryHandler();
    TrajectoryHandler(const TrajectoryHandler&) = delete;
    TrajectoryHandler& operator=(const TrajectoryHandler&) = delete;

    TrajectoryInfo* getTrajectoryInfo() { return &m_Simple; }
    AdvancedTrajectoryInfo* getAdvancedTrajectoryInfo() { return &m_Advanced; }
    /// Null for a mode that is neither.
    TrajectoryResult* getResult(MODE mode);
    TrajectoryResult* getCurrentResult() { return getResult(m_SelectedMode); }
    std::array<TrajectoryResult*, 2> getResults() { return {&m_Simple, &m_Advanced}; }
    /// Whether either of them has anything to show.
    bool hasResult() const { return !m_Simple.getSnapshot().isEmpty() || !m_Advanced.getSnapshot().isEmpty(); }

    MODE getSelectedMode() const { return m_SelectedMode; }
    /// Fires MODE_CHANGED when it is another one.
    void switchMode(MODE mode);

    /// Whether the position of the current result and the time step of the contacts follow each other.
    bool isSyncWithCollisionEnabled() const { return m_SyncWithCollision; }
    /// Fires SYNC_CHANGED, also when it stays.
    void enableSyncWithCollision(bool on);

    /// After models were placed as by undo: while in sync, the step in which they stand comes into view.
    void followModels();

    /// From PATH_CALCULATION_STARTED until a path arrives.
    bool isTrajectoryCalculationInProgress() const { return m_CalculationInProgress; }
    void yesTrajectoryCalculationIsInProgress() { m_CalculationInProgress = true; }

    /// What can move by itself: the groups, then the models that are no members of one.
    static zeb::scene::SceneElement::List getGroupedSceneElements();
    /// Replaces the content of both maps by these units.
    static void getPreCollisionInformation(GroupBindingMap& byModel, GroupBindingMap& byUnit);

    /// Hand a result to the element that draws it. That is made for the first result with steps.
    void updateTrajectoryPath();
    void updateAdvancedTrajectoryPath();

    /// Write and read the entries that a project file has for the results. False when that failed in part.
    bool save(zeb::io::ZTarFile* archive);
    bool load(zeb::io::ZTarFile* archive, const zeb::history::NewNames& names = {});

private:
    TrajectoryHandler();

    /// The user has typed the length of a step, not calculated it: it stays.
    void removeSteps();
    /// Gives both results the position at which the contacts are. Moves nothing.
    void adoptTimeStep();

    void newTrajectoryPath(const zeb::main::Event* event);
    void newAdvancedTrajectoryPath(const zeb::main::Event* event);
    void trajectoryStarted(const zeb::main::Event* event);
    void timeTChanged(const zeb::main::Event* event);
    void choose(unsigned long step);
    void undoOrRedoDone(const zeb::main::Event* event);
    void savepointRestored(const zeb::main::Event* event);
    void positionChanged(const zeb::main::Event* event);
    void pointsChanged(const zeb::main::Event* event);
    void trianglesChanged(const zeb::main::Event* event);
    void elementAdded(const zeb::main::Event* event);
    void elementRemoved(const zeb::main::Event* event);
    void resetTrajectory();
    void elementRemovedChild(const zeb::main::Event* event);
    void rescaleData(const zeb::main::Event* event);

    void projectSave(const zeb::main::Event* event);
    void projectOpened(const zeb::main::Event* event);
    void projectLoad(const zeb::main::Event* event);
    void projectLoaded(const zeb::main::Event* event);
    void projectNew(const zeb::main::Event* event);

    static TrajectoryHandler* mp_This;
    std::atomic<MODE> m_SelectedMode{SIMPLE};
    std::atomic<bool> m_SyncWithCollision{true};
    /// The step of the contacts that was announced last.
    std::atomic<unsigned long> m_TimeStep{0};
    std::atomic<bool> m_CalculationInProgress{false};
    /// The models that then come neither discard the results nor move them.
    std::atomic<bool> m_IsProjectLoading{false};
    std::unique_ptr<TrajectoryHistory> mp_History;
    // Never first: senders of events are told apart by address, and the first member has the handler's.
    TrajectoryInfo m_Simple;
    AdvancedTrajectoryInfo m_Advanced;
};

} // namespace zeb::trajectory
