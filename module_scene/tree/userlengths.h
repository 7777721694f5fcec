#pragma once

#include "module_scene/tree/scene.h"

namespace zeb::scene {

/// A length that the user gave, in the units of the matrices of elements. A huge one may overflow.
inline double toSceneLength(const Scene& scene, double length)
{
    return length * scene.getGlobalScalingFactor() / scene.getMeasuring();
}

inline zeb::math::Vector3 toSceneLengths(const Scene& scene, const zeb::math::Vector3& lengths)
{
    return {toSceneLength(scene, lengths[0]), toSceneLength(scene, lengths[1]), toSceneLength(scene, lengths[2])};
}

} // namespace zeb::scene
