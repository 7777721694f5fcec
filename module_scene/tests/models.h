/*
 * Builds a model from a bare mesh and puts it into a scene, the global one by default.
 */
#pragma once

#include "mesh/operations.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

namespace zeb::scene::fixtures {

/// Into the scene, prepared as a loader would.
inline SceneVCGModel* addModel(CMeshO mesh, const QString& name, Scene& scene = *_GlobalScene())
{
    zeb::mesh::updateBox(mesh);
    zeb::mesh::updateNormals(mesh, zeb::mesh::Normals::All);
    auto* const holder = new MeshModel;
    holder->m_Mesh = std::move(mesh);
    // Done after the move, so that the links between faces and vertices are built in the mesh that
    // stays.
    holder->updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_VERTEX_FACE);
    holder->m_Loading = false;
    auto* const model = new SceneVCGModel(holder, name);
    scene.addElement(model);
    return model;
}

} // namespace zeb::scene::fixtures
