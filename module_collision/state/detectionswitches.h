#pragma once

#include "kernel/util/guarded.h"

#include <atomic>
#include <vector>

namespace zeb::collision {

/// What happens when a model moves. A part of the Handler; any thread, no events.
class DetectionSwitches
{
public:
    /// Whether a finished move is followed by a detection.
    bool getCollisionActivation() const { return m_CollisionActivation; }
    void setCollisionActivation(bool active) { m_CollisionActivation = active; }
    /// Whether a step of a move that ends in contact is refused.
    bool getRealTimeActivation() const { return m_RealTimeActivation; }
    void setRealtimeActivation(bool active) { m_RealTimeActivation = active; }

    /// The user's choice of either: during a calculation that keeps both off, it holds from the end of that on.
    void chooseCollisionActivation(bool active);
    void chooseRealtimeActivation(bool active);

    /// Keep both switches for popState(), for the time of a calculation that moves models itself.
    void pushState();
    void pushStateAndDisableCollision();
    void popState();

    /// Tells the tools that a calculation is using the time steps. Blocks no thread.
    void lock() { m_Locked = true; }
    void unLock() { m_Locked = false; }
    bool isLocked() const { return m_Locked; }

private:
    struct StatusStackEntry
    {
        bool collisionActivation;
        bool realTimeActivation;
    };

    void choose(std::atomic<bool>& present, bool StatusStackEntry::*kept, bool active);

    std::atomic<bool> m_CollisionActivation{false};
    std::atomic<bool> m_RealTimeActivation{true};
    std::atomic<bool> m_Locked{false};
    zeb::util::Guarded<std::vector<StatusStackEntry>> m_StatusStack;
};

} // namespace zeb::collision
