#pragma once

#include "module_collision/detection/bruteforcehandler.h"
#include "module_collision/octrees/octree.h"

// Algorithms that are not registered, so that nothing can choose them. Their contacts come from the one search.

namespace zeb::collision::handler::bruteforce {

/// Does the same for a list of models, each on its own.
class BruteForceHandlerTh : public BruteForceHandler
{
public:
    /// With fewer than two models nothing happens.
    void calculate(const ElementHandle& mover, const zeb::scene::SceneElement::List& models,
                   const CollisionGroupsMap& groups, const ElementMatrixMap& matrices);
};

} // namespace zeb::collision::handler::bruteforce

namespace zeb::collision::handler::octree {

/// Keeps a box octree for each model.
class OctreeBaseHandler : public CollisionHandler
{
public:
    void init(bool* success) override;
    void deInit() override;
    void reset() override;
    void sceneElementAdded(const ElementHandle& model, Handler*) override { buildOctree(model); }
    /// Its drawings of box octrees leave the scene too.
    void sceneElementRemoved(const ElementHandle& model) override;
    void sceneElementTransformed(const ElementHandle& model) override;

    /// Null when it has none. It is placed in the model's own units: the drawing scales it.
    const Octree* getOctree(const ElementHandle& model) const;

protected:
    void buildOctree(const ElementHandle& model);
    /// With a complete matrix.
    void transformOctree(const ElementHandle& model, const zeb::math::Matrix4& matrix);

private:
    std::map<ElementHandle, Octree, zeb::scene::ByCreation> m_Octrees;
};

class OctreeHandler : public OctreeBaseHandler
{
public:
    /// The mover against the other models. With fewer than two, only its octree moves.
    void calculate(const ElementHandle& mover, const zeb::scene::SceneElement::List& models,
                   const CollisionGroupsMap& groups, const ElementMatrixMap& matrices);
    void detect(const DetectionRequest& request, const CollisionGroupsMap& groups) override;
};

/// The search lists no pairs of vertices, so there is no memory left to save.
using OctreeHandlerLowMem = OctreeHandler;

} // namespace zeb::collision::handler::octree
