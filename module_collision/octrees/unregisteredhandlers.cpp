/*
 * Runs collision searches that bind each model to itself, and keeps a box octree per mesh beside
 * them. The octrees live in one map keyed by model: they are built when an element comes, moved
 * with its matrix and erased when it goes. The search is handed bindings, groups and matrices, but
 * no octree.
 */
#include "module_collision/octrees/unregisteredhandlers.h"

#include "module_collision/detection/placing.h"
#include "module_collision/octrees/sceneoctree.h"
#include "module_collision/state/watchedelements.h"
#include "module_scene/tree/scene.h"

using zeb::math::Matrix4;

namespace zeb::collision::handler {

void bruteforce::BruteForceHandlerTh::calculate(const ElementHandle& mover,
                                                const zeb::scene::SceneElement::List& models,
                                                const CollisionGroupsMap& groups, const ElementMatrixMap& matrices)
{
    if (models.size() < 2)
        return;
    emit textUpdate(QStringLiteral("starting bruteforce calculation"));
    GroupBindingMap byModel, byUnit;
    bindEachToItself({models.begin(), models.end()}, byModel, byUnit);
    calculateCollision(mover, byModel, byUnit, groups, matrices);
}

namespace octree {

void OctreeBaseHandler::init(bool* success)
{
    for (const ElementHandle& element : zeb::scene::_GlobalScene()->getElementList())
        buildOctree(element);
    *success = true;
}

void OctreeBaseHandler::deInit()
{
    // The key is copied into a handle, since sceneElementRemoved() erases the map node that holds
    // it. Each pass takes one entry out, so the loop ends.
    while (!m_Octrees.empty())
        sceneElementRemoved(ElementHandle(m_Octrees.begin()->first));
}

void OctreeBaseHandler::reset()
{
    for (auto& [model, octree] : m_Octrees) {
        // This changes the tree but not the map's keys, so the iteration stays valid.
        sceneElementTransformed(model);
        octree.resetAllFlags();
    }
}

void OctreeBaseHandler::sceneElementRemoved(const ElementHandle& model)
{
    zeb::scene::_GlobalScene()->removeElementSubNodesOfType(model.get(), zeb::scene::collision::SceneOctree::TypeName);
    m_Octrees.erase(model);
}

void OctreeBaseHandler::sceneElementTransformed(const ElementHandle& model)
{
    transformOctree(model, model->getCompleteTransformMatrix());
}

const Octree* OctreeBaseHandler::getOctree(const ElementHandle& model) const
{
    const auto found = m_Octrees.find(model);
    return found == m_Octrees.end() ? nullptr : &found->second;
}

void OctreeBaseHandler::buildOctree(const ElementHandle& model)
{
    const zeb::scene::MeshModel* const holder = findMeshModel(model.get());
    // An element without a mesh gets no tree. One that has a tree already keeps it as it stands:
    // try_emplace() then builds nothing and reports false, which leaves out the transform too.
    if (holder && m_Octrees.try_emplace(model, holder->m_Mesh).second)
        sceneElementTransformed(model);
}

void OctreeBaseHandler::transformOctree(const ElementHandle& model, const Matrix4& matrix)
{
    // The matrix acts first and the inverse scaling after it: with a scaling factor of 2, a point
    // that the matrix takes to x = 6 ends at 3.
    if (const auto found = m_Octrees.find(model); found != m_Octrees.end())
        found->second *= Matrix4::createScaling(model->getScalingFactor()).getInverse() * matrix;
}

void OctreeHandler::calculate(const ElementHandle& mover, const zeb::scene::SceneElement::List& models,
                              const CollisionGroupsMap& groups, const ElementMatrixMap& matrices)
{
    emit textUpdate(QStringLiteral("updating octree"));
    // A mover without an entry in the matrices keeps its octree where it is.
    if (const auto matrix = matrices.find(mover); matrix != matrices.end())
        transformOctree(mover, matrix->second);
    GroupBindingMap byModel, byUnit;
    bindEachToItself({models.begin(), models.end()}, byModel, byUnit);
    calculateCollision(mover, byModel, byUnit, groups, matrices);
}

void OctreeHandler::detect(const DetectionRequest& request, const CollisionGroupsMap& groups)
{
    if (!request.hasSeveralModels)
        return;
    emit textUpdate(QStringLiteral("calculating affected verticies"));
    deliver(request, groups);
    emit textUpdate(QStringLiteral("cleaning up"));
}

} // namespace octree

} // namespace zeb::collision::handler
