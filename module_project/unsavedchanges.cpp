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
    return seemsUnsaved();
}

bool seemsUnsaved()
{
    const auto scene = _GlobalScene();
    return scene->isChanged() && (hasWorkBesideScene || !scene->isClean());
}

} // namespace zeb::project
