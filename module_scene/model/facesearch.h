#pragma once

#include "module_scene/tree/sceneelement.h"

#include <functional>
#include <map>
#include <vector>

namespace zeb::scene {

class SceneVCGModel;
class SelectedPoint;

/// Model -> indices of faces of its loaded mesh, ascending.
using FaceIndices = std::map<zeb::util::ZPointer<SceneElement>, std::vector<unsigned>>;

/// The faces of all models below an element that have a corner where the function says true. It is
/// asked in scene coordinates. Models that mayContain refuses are not looked at, nor is what the user
/// cannot see: hidden models, and corners that a clipping plane cuts away.
FaceIndices findFaces(const SceneElement& root, const std::function<bool(const SceneVCGModel&)>& mayContain,
                      const std::function<bool(const zeb::math::Vector4&)>& contains);

/// Leaves of each model's faces those that hang together, edge to edge, with a face that one of the
/// points lies on: region after region, once for each point, so that a model without a point keeps
/// none. Without any points everything stays.
void filterFaces(FaceIndices& faces, const std::list<zeb::util::ZPointer<SelectedPoint>>& points);

} // namespace zeb::scene
