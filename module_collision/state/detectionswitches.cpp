/*
 * Holds the two detection switches and a stack of their kept states, so that a calculation can
 * turn them off and bring them back. Pushes and pops must pair up, the last push being undone
 * first. A choice made in between waits in the bottom entry and takes effect with the outermost
 * pop.
 */
#include "module_collision/state/detectionswitches.h"

#include "kernel/log/warn.h"

namespace zeb::collision {

void DetectionSwitches::chooseCollisionActivation(bool active)
{
    choose(m_CollisionActivation, &StatusStackEntry::collisionActivation, active);
}

void DetectionSwitches::chooseRealtimeActivation(bool active)
{
    choose(m_RealTimeActivation, &StatusStackEntry::realTimeActivation, active);
}

/// The first state that was kept is the last one to come back.
void DetectionSwitches::choose(std::atomic<bool>& present, bool StatusStackEntry::*kept, bool active)
{
    m_StatusStack.with([&](auto& stack) {
        if (stack.empty())
            present = active;
        else
            stack.front().*kept = active;
    });
}

void DetectionSwitches::pushState()
{
    m_StatusStack.with([this](auto& stack) { stack.push_back({m_CollisionActivation, m_RealTimeActivation}); });
}

void DetectionSwitches::pushStateAndDisableCollision()
{
    pushState();
    m_CollisionActivation = false;
    m_RealTimeActivation = false;
}

void DetectionSwitches::popState()
{
    // The result is carried out of the guard, so the warning is given without holding the stack.
    const bool popped = m_StatusStack.with([this](auto& stack) {
        if (stack.empty())
            return false;
        m_CollisionActivation = stack.back().collisionActivation;
        m_RealTimeActivation = stack.back().realTimeActivation;
        stack.pop_back();
        return true;
    });
    if (!popped)
        zeb::log::warn("Status-Stack is empty!");
}

} // namespace zeb::collision
