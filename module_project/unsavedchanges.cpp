#include "module_project/unsavedchanges.h"

#include "module_project/projectlock.h"
#include "module_scene/tree/scene.h"

#include <atomic>

using zeb::scene::_GlobalScene;

namespace zeb::project {

namespace {

/// Outlasts a save: the scene's mark tells whether the changes are unsaved.
std::atomic<bool> hasWorkBesideScene{false};

} // namespace

void markChangedBesideScene()
{
    hasWorkBesideScene = true;
    _GlobalScene()->setChanged(true);
}

void forgetChanges()
{
    hasWorkBesideScene = false;
    _GlobalScene()->setChanged(false);
}

bool hasUnsavedChanges()
{
    const ProjectLock lock;
    const auto scene = _GlobalScene();
    return (hasWorkBesideScene || !scene->isClean()) && scene->isChanged();
}

} // namespace zeb::project
