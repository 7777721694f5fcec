#pragma once

#include "kernel/main/running/calculation.h"

#include <functional>
#include <optional>
#include <vector>

namespace zeb::trajectory {

/// All that a calculation which moves models holds against the user and against other commands. What has been taken
/// is given back in the opposite order, however the scope is left.
///
/// For the command's own thread. Look elements up only after it is made: the scene may change while it waits.
class RunGuard
{
public:
    /// Waits for the turn of `command`, switches detection and real-time test off, and waits for the detections
    /// of earlier moves.
    explicit RunGuard(zeb::main::Command& command);
    ~RunGuard();
    RunGuard(const RunGuard&) = delete;
    RunGuard& operator=(const RunGuard&) = delete;

    /// False when the command was stopped while it waited. Nothing is held then, and nothing may be taken.
    explicit operator bool() const { return bool(m_Turn); }

    /// Fires LOCK_COLLISIONTOOLS, `startEvent` and DETECT_COLLISION. They are taken back last of all.
    void lockTools(std::optional<unsigned long> startEvent = std::nullopt);
    /// Locks the settings, the scene's transforms and structure, and the collision handler.
    void lockScene();
    /// Gives back everything but the tools and the turn, under which the result is then handed over.
    void unlockScene();

private:
    using Releases = std::vector<std::function<void()>>;

    static void release(Releases& releases);

    const zeb::main::CalculationTurn m_Turn;
    Releases m_ToolReleases;
    Releases m_SceneReleases;
};

} // namespace zeb::trajectory
