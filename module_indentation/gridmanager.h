#pragma once

#include "module_indentation/search/gridsearch.h"
#include "module_scene/tree/losses.h"

#include <atomic>

namespace zeb::main {
class Event;
}

namespace zeb::indentation {

class JobRun;
class Network;

/// The grid jobs of the project, and what runs them. Any thread, where nothing else is said.
class GridManager
{
public:
    using Jobs = std::vector<JobPointer>;

    /// Made when the module starts.
    static GridManager* getInstance();
    ~GridManager();
    GridManager(const GridManager&) = delete;
    GridManager& operator=(const GridManager&) = delete;

    /// In the order in which they were added.
    Jobs getGridJobs() const { return m_GridJobs.get(); }
    /// A name that is taken gets "_1", "_2" and so on.
    void addGridJob(const JobPointer& job);
    /// From a file: the names stay.
    void addGridJobs(const Jobs& jobs);
    /// Stops the run on any job, also on one that is not in the list.
    void clearGridJobs();
    void deleteGridJob(const JobPointer& job);
    /// The first one of that name, or else the one with that number; null when there is none.
    JobPointer findGridJob(const QString& nameOrNumber) const;
    /// How many jobs have come after it. So macros call it, since names hold the time of day.
    std::size_t getNumber(const JobPointer& job) const;
    /// Whether the job is still in the list. A run ends when its job has left it.
    bool hasGridJob(const JobPointer& job) const;
    /// Rises whenever all jobs go, since the elements have changed. A JobRun asks it.
    unsigned getGeneration() const { return m_Generation; }
    void removeSceneGrids();

    /// Puts the models where the result has them, and makes its contacts the only time step. False when a calculation
    /// has locked these.
    bool viewJobEntry(const JobPointer& job, const GridJob::Result& result);
    /// Whether there is no time step but that of a result, which can be viewed again.
    bool isViewingJob() const;

    /// Adds the job, shows its grid and tries every placement of it, with the help of other machines. Locks the run for
    /// that. Returns when all is done or the run is stopped; then the job has the best of what was found, and shows it.
    void startJob(const JobPointer& job, JobRun& run);

    /// Tells this program from its peers.
    QString getUuid() const { return m_Uuid; }

private:
    GridManager();

    void list(const JobPointer& job);
    void tryPlacements(const GridJob& job, const GridSearch& search, Findings& findings,
                       const GridSearch::Hooks& hooks);

    void projectSave(const zeb::main::Event* event);
    void projectLoading(const zeb::main::Event* event);
    void projectBegun(const zeb::main::Event* event);
    void sceneElementChanged(const zeb::main::Event* event);
    void sceneElementRenamed(const zeb::main::Event* event);
    void viewedStepLost(const zeb::main::Event* event);
    void timeStepDeleted(const zeb::main::Event* event);
    void sceneRescaled(const zeb::main::Event* event);

    static GridManager* mp_This;
    const QString m_Uuid;
    const std::unique_ptr<Network> mp_Network;
    zeb::util::Guarded<Jobs> m_GridJobs;
    zeb::util::Guarded<JobPointer> m_ViewedJob;
    std::atomic<unsigned> m_Generation{0};
    /// How many single jobs have been deleted.
    std::atomic<unsigned> m_Deletions{0};
    const zeb::scene::LossTeller m_Losses;
};

} // namespace zeb::indentation
