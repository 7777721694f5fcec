#pragma once

#include "module_scene/scene.h"

/// What is selected in the global scene, in lists that no other thread changes.
namespace zeb::commands::scene {

inline zeb::scene::Scene::List copySelectedElements()
{
    const auto scene = zeb::scene::_GlobalScene();
    const std::lock_guard lock(*scene);
    return scene->getSelectedElements();
}

inline zeb::scene::Scene::PointList copySelectedPoints()
{
    const auto scene = zeb::scene::_GlobalScene();
    const std::lock_guard lock(*scene);
    return scene->getSelectedPoints();
}

} // namespace zeb::commands::scene
