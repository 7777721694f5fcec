#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/detection/realtimecollision.h"
#include "module_collision/state/arrangement.h"

namespace zeb::scene {
class MultipleElementsSelection;
}

namespace zeb::collision {

/// Follows the moves of the watched elements: refuses a step that ends in contact, and has every finished
/// move followed by a detection, which runs later, in its pool. Moves that overlap are one. None follows when the
/// contacts of the place are there already, nor when all models were moved together.
class DetectionTrigger
{
public:
    explicit DetectionTrigger(Handler& handler);
    ~DetectionTrigger();

    handler::RealTimeCollision& getRealTimeDetector() { return m_RealTime; }
    void waitForRuns();
    /// The models were placed in another way than by a move, as by undo. The time step of a run that is still open then
    /// does not stay in view unless they stand there.
    void notePlacing() { m_ArePlaced = true; }
    /// For an element that leaves the scene, perhaps in the middle of a move.
    void forget(const ElementHandle& element);

private:
    class RunObserver;

    struct Moves
    {
        /// Started and not finished.
        ElementSet open;
        /// All that were started since none was open, and where everything stood then.
        ElementSet started;
        std::optional<Arrangement> before;
        /// Where everything stood when the selection was started, whose members are not.
        std::optional<Arrangement> beforeSelection;
    };

    /// What the last detection was asked.
    struct Asked
    {
        Arrangement arrangement;
        double distance;
        zeb::mesh::contact::Adjacency adjacency;
    };

    void transformStart(const zeb::main::Event* event);
    void transformStarting(const zeb::main::Event* event);
    void transformFinished(const zeb::main::Event* event);
    void multipleTransformStart(const zeb::main::Event* event);
    void multipleTransformFinish(const zeb::main::Event* event);
    void detectCollisionEvent(const zeb::main::Event* event);
    void timestepsDeleted(const zeb::main::Event* event);

    bool wouldCollide(const ElementHandle& mover);
    bool wouldMembersCollide(const zeb::scene::MultipleElementsSelection& selection);
    ElementMatrixMap getPlacement() const;
    Arrangement getArrangement() const;
    void detectCollision(const ElementSet& movers, const std::optional<Arrangement>& before);
    bool areContactsKnown(const Asked& now) const;
    void closeRun();

    Handler& m_Handler;
    handler::RealTimeCollision m_RealTime;
    zeb::util::Guarded<Moves> m_Moves;
    zeb::util::Guarded<std::optional<Asked>> m_LastAsked;
    std::atomic<int> m_OpenRuns{0};
    /// Since the last run was started.
    std::atomic<bool> m_ArePlaced{false};
};

} // namespace zeb::collision
