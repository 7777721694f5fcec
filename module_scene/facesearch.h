#pragma once

#include "module_scene/sceneelement.h"

#include <functional>
#include <map>
#include <vector>

namespace zeb::scene {

class SceneVCGModel;

/// Model -> indices of faces of its loaded mesh, ascending.
using FaceIndices = std::map<zeb::util::ZPointer<SceneElement>, std::vector<unsigned>>;

/// The faces of all models below an element that have a corner where the function says true. It is
/// asked in scene coordinates. Models that mayContain refuses are not looked at.
FaceIndices findFaces(const SceneElement& root, const std::function<bool(const SceneVCGModel&)>& mayContain,
                      const std::function<bool(const zeb::math::Vector4&)>& contains);

} // namespace zeb::scene
