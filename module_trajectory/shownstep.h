#pragma once

#include "kernel/main/event/event.h"
#include "kernel/util/guarded.h"
#include "module_collision/groups/collisiongroups.h"

namespace zeb::trajectory {

class TrajectoryHandler;

/// Sees to it that no time step is shown that the models have left, by undo, by hand or with a savepoint. When they
/// are back it is shown again. While contacts and path do not follow each other, any step may be shown.
class ShownStep
{
public:
    explicit ShownStep(TrajectoryHandler& handler);
    ~ShownStep();
    ShownStep(const ShownStep&) = delete;
    ShownStep& operator=(const ShownStep&) = delete;

    void followModels();

private:
    /// By serial number.
    using Places = std::map<std::uint64_t, zeb::math::Matrix4>;

    struct Shown
    {
        unsigned long step = zeb::collision::NoTimeStep;
        /// Where the models stood then.
        Places places;
    };

    void stepShown(const zeb::main::Event* event);
    void modelsMoved(const zeb::main::Event*) { followModels(); }
    bool doModelsStandIn(const Shown& shown) const;

    TrajectoryHandler& m_Handler;
    /// The last step that was shown.
    zeb::util::Guarded<Shown> m_Last;
};

} // namespace zeb::trajectory
