#pragma once

#include "kernel/main/event/event.h"
#include "module_trajectory/results/steptypes.h"

namespace zeb::trajectory {

/// Sees to it that the simple result has a moving element whenever the scene has one to offer: the one that it had
/// last, or else the first. An element whose place becomes a point of the path is what the user means to move. All this
/// happens at once on the thread of the change, so scripts find the same in every run.
class MoverChoice
{
public:
    MoverChoice();
    ~MoverChoice();
    MoverChoice(const MoverChoice&) = delete;
    MoverChoice& operator=(const MoverChoice&) = delete;

    /// The groups, the newest first, and then all models.
    static zeb::scene::SceneElement::List getCandidates();
    void choose(const ElementHandle& element);

private:
    void elementCameOrWent(const zeb::main::Event* event);
    void pointAdded(const zeb::main::Event* event);
    void followResult(const zeb::main::Event* event);

    zeb::util::Guarded<zeb::scene::SceneElement::WeakHandle> m_Last;
};

} // namespace zeb::trajectory
