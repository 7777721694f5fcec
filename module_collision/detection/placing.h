#pragma once

#include "kernel/math/matrix.h"
#include "mesh/contact/placing.h"
#include "module_scene/model/scenevcgmodel.h"

/// From the scene's types to those of the search.
namespace zeb::collision {

inline zeb::mesh::contact::Matrix toContactMatrix(const zeb::math::Matrix4& matrix)
{
    return zeb::mesh::contact::Matrix::fromColumns(matrix.data());
}

/// Null for an element that is no model, or has no mesh.
inline zeb::scene::MeshModel* findMeshModel(const zeb::scene::SceneElement* element)
{
    const auto* model = dynamic_cast<const zeb::scene::SceneVCGModel*>(element);
    return model ? model->getMeshModel() : nullptr;
}

} // namespace zeb::collision
