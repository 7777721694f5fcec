#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/detection/realtimecollision.h"

namespace zeb::collision {

/// Follows the moves of the watched elements: refuses a step that ends in contact, and has every finished
/// move followed by a detection, which runs later, in its pool. Moves that overlap are one, and one that leaves all
/// models where they were, or where they were to each other, is none.
class DetectionTrigger
{
public:
    explicit DetectionTrigger(Handler& handler);
    ~DetectionTrigger();

    handler::RealTimeCollision& getRealTimeDetector() { return m_RealTime; }
    void waitForRuns();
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
        ElementMatrixMap before;
        /// Where everything stood when the selection was started, whose members are not.
        ElementMatrixMap beforeSelection;
    };

    void transformStart(const zeb::main::Event* event);
    void transformStarting(const zeb::main::Event* event);
    void transformFinished(const zeb::main::Event* event);
    void multipleTransformStart(const zeb::main::Event* event);
    void multipleTransformFinish(const zeb::main::Event* event);
    void detectCollisionEvent(const zeb::main::Event* event);

    bool wouldCollide(const ElementHandle& mover);
    ElementMatrixMap getPlacement() const;
    void detectCollision(const ElementSet& movers, const ElementMatrixMap& before);
    void closeRun();

    Handler& m_Handler;
    handler::RealTimeCollision m_RealTime;
    zeb::util::Guarded<Moves> m_Moves;
    std::atomic<int> m_OpenRuns{0};
};

} // namespace zeb::collision
