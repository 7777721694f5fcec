#pragma once

#include "module_indentation/search/gridsearch.h"
#include "module_trajectory/runguard.h"

namespace zeb::indentation {

/// What a job, a refinement, a "converge" and the serving of a peer hold while they run: all that the calculation of a
/// path holds, which so waits for them as they for it. When everything has been given back, GRIDJOB_DONE is fired.
///
/// For the command's own thread.
class JobRun
{
public:
    /// Waits for the turn of the command. Look elements up only afterwards.
    explicit JobRun(zeb::main::Command& command);
    ~JobRun();
    JobRun(const JobRun&) = delete;
    JobRun& operator=(const JobRun&) = delete;

    /// False when the command was stopped while it waited. Nothing is held then, and nothing may be run.
    explicit operator bool() const;

    /// The savepoint holds every type of data, and its name the present day and time in place of %1. Other savepoints
    /// wait for the run, this one does not. Before lock().
    void createSavepoint(const QString& name) const;
    /// Locks tools, settings and scene, unless that is done. Before any placement is tried.
    void lock();

    /// Whether the command was stopped, or the elements have gone: any thread.
    bool isStopped() const;
    void updateProcessed(int percent) const;
    /// Opens the results of a job that it has brought, unless a change of the scene waits that takes the job away. What
    /// is being typed elsewhere goes on.
    void showResults(GridJob& job) const;
    /// While a command waits to store the project, gives everything back until that is done.
    void letOthersStore();
    /// For a search: they do all of this, and tell the world about the positions of the grid.
    GridSearch::Hooks createHooks(const GridPointer& grid);

private:
    zeb::main::Command& m_Command;
    std::optional<zeb::trajectory::RunGuard> m_Guard;
    /// What GridManager::getGeneration() was when the turn had come.
    const unsigned m_Generation;
    bool m_IsLocked = false;
};

} // namespace zeb::indentation
