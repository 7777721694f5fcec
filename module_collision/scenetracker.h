#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/groups/collisionmaps.h"
#include "module_scene/tree/losses.h"

#include <atomic>

namespace zeb::collision {

class DetectionTrigger;
class Handler;

/// Keeps the Handler in step with the elements of the scene: every model gets its groups and the child that
/// draws them, and loses both when it leaves. Works under the scene's lock, and so never waits.
class SceneTracker
{
public:
    SceneTracker(Handler& handler, DetectionTrigger& trigger);
    ~SceneTracker();

    /// A model without its drawing child counts as visible, and keeps the wish until it gets one.
    static bool areContactsVisible(const zeb::scene::SceneElement& model);
    static void setContactsVisible(zeb::scene::SceneElement& model, bool visible);

private:
    void sceneElementAdded(const zeb::main::Event* event);
    void sceneElementRemoved(const zeb::main::Event* event);
    void sceneElementReparented(const zeb::main::Event* event);
    void projectOpened(const zeb::main::Event* event);
    void projectLoaded(const zeb::main::Event* event);
    void projectNew(const zeb::main::Event* event);

    void watch(const ElementHandle& element);
    void createCollisionObjectsFor(zeb::scene::SceneVCGModel* model);
    void cleanUpAllFor(const ElementHandle& element);
    void announceElements();

    Handler& m_Handler;
    DetectionTrigger& m_Trigger;
    /// The elements of a project are taken all at once, so that they keep the steps that are read for them.
    std::atomic<bool> m_IsProjectLoading{false};
    const zeb::scene::LossTeller m_Losses;
};

} // namespace zeb::collision
