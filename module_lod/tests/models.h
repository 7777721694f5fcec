/*
 * Builds a mesh model from a bare mesh and adds it to the global scene, so tests need no file. The
 * mesh is completed first, then moved into the model, which is initialized before the scene gets
 * it.
 */
#pragma once

#include "mesh/operations.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

namespace zeb::lod::fixtures {

/// Into the global scene, prepared as a loader would.
inline zeb::scene::SceneVCGModel* addModel(zeb::scene::CMeshO mesh, const QString& name)
{
    using namespace zeb::scene;
    zeb::mesh::updateBox(mesh);
    zeb::mesh::updateNormals(mesh, zeb::mesh::Normals::All);
    auto* const model = new SceneVCGModel(new MeshModel, name);
    MeshModel& holder = *model->getMeshModel();
    // The parameter is empty after this move, so box and normals have to be computed before.
    holder.m_Mesh = std::move(mesh);
    holder.updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_VERTEX_FACE);
    holder.m_Loading = false;
    model->initMeshModel();
    _GlobalScene()->addElement(model);
    return model;
}

} // namespace zeb::lod::fixtures
