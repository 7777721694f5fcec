#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/detection/realtimecollision.h"

namespace zeb::collision {

/// Follows the moves of the watched elements: refuses a step that ends in contact, and has every finished
/// move followed by a detection, which runs later, in its pool.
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
        /// All that were started since none was open.
        zeb::scene::SceneElement::List started;
    };

    void transformStart(const zeb::main::Event* event);
    void transformStarting(const zeb::main::Event* event);
    void transformFinished(const zeb::main::Event* event);
    void multipleTransformFinish(const zeb::main::Event* event);
    void detectCollisionEvent(const zeb::main::Event* event);

    bool wouldCollide(const ElementHandle& mover);
    void detectCollision(const ElementHandle& mover);
    void closeRun();

    Handler& m_Handler;
    handler::RealTimeCollision m_RealTime;
    zeb::util::Guarded<Moves> m_Moves;
    std::atomic<int> m_OpenRuns{0};
};

} // namespace zeb::collision
