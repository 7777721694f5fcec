#pragma once

#include "module_indentation/search/findings.h"
#include "module_indentation/search/positionqueue.h"

#include <functional>

namespace zeb::indentation {

/// Tries the placements of a grid on all cores. It fires no event, takes no lock and draws nothing, and one core and
/// eight give the same bits.
class GridSearch
{
public:
    struct Hooks
    {
        /// On any thread, several at a time, and very often: also in the middle of a placement.
        std::function<bool()> isStopped = [] { return false; };
        /// On any thread, several at a time: a placement with contact, as soon as it is known.
        std::function<void(const Finding&)> found = [](const auto&) {};
        // On any thread, one at a time.
        std::function<void(PositionQueue::Position)> started = [](auto) {};
        /// The position is complete, and its findings are added.
        std::function<void(PositionQueue::Position)> finished = [](auto) {};
        /// The search was stopped before it tried anything at the position.
        std::function<void(PositionQueue::Position)> dropped = [](auto) {};

        /// Several times a second, on the calling thread, while no other one works. It may take long. Gets the part
        /// of the queue that is complete.
        std::function<void(double)> paused = [](double) {};
    };

    /// Reads the scene as it is, with the selected faces, and keeps its models: on a thread that holds a JobRun.
    GridSearch(const ElementHandle& movingElement, const ElementHandle& restingElement);
    /// To go on from the results of a job: whatever was moved since stands as it did for them.
    explicit GridSearch(const GridJob& job);
    ~GridSearch();

    /// Of the resting element, where the search has it.
    const zeb::math::Matrix4& getRestingTransform() const;

    /// Works until the queue has no position left for the local worker, or it is stopped.
    void run(const GridPointer& grid, PositionQueue& queue, Findings& findings, const Hooks& hooks) const;
    /// In full, in the order of placements.
    GridJob::Results createResults(const GridPointer& grid, const Findings& findings) const;
    /// The same, but hands them over one by one, and makes only so many in advance as take little memory.
    void createResults(const GridPointer& grid, const Findings& findings,
                       const std::function<void(const GridJob::Result&)>& take) const;

private:
    struct Private;
    const std::unique_ptr<Private> mp_Private;
};

} // namespace zeb::indentation
