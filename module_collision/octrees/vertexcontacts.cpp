/*
 * Tests the faces around two vertices against each other by walking from corner to corner, and
 * files contact vertices as faces in the groups of their model.
 */
#include "module_collision/octrees/vertexcontacts.h"

using zeb::math::Matrix4;
using zeb::scene::Corner;
using zeb::scene::CVertexO;

namespace zeb::collision {

bool facesAroundVerticesCollide(const Matrix4& placeA, const CVertexO* a, const Matrix4& placeB, const CVertexO* b)
{
    for (Corner atA = a->firstCorner(); atA.face; atA = atA.face->nextCorner(atA.index))
        for (Corner atB = b->firstCorner(); atB.face; atB = atB.face->nextCorner(atB.index))
            if (CollisionGroup::faceCollides(atA.face, atB.face, placeA, placeB))
                return true;
    return false;
}

bool vertexFacesCollide(const Matrix4& placeA, const CVertexO* a, const CVertexO* b)
{
    // A second vertex without an owner has no place, so it collides with nothing.
    return b->owner && facesAroundVerticesCollide(placeA, a, b->owner->getCompleteTransformMatrix(), b);
}

__uint128_t pairKey(std::int64_t a, std::int64_t b)
{
    // The larger number fills the upper 64 bits: (3, 7) and (7, 3) both give 7 * 2^64 + 3.
    return __uint128_t(std::max<std::uint64_t>(a, b)) << 64 | std::min<std::uint64_t>(a, b);
}

bool QueueGrouping::addToGroup(const CVertexO* vertex, const ElementHandle& model)
{
    bool isNew = false;
    // The |= does not short-circuit, so later faces are still added once one was new.
    for (Corner at = vertex->firstCorner(); at.face; at = at.face->nextCorner(at.index))
        isNew |= groupsOf(model).addNewCollisonFace(at.face);
    return isNew;
}

void QueueGrouping::addToGroup(const std::deque<const CVertexO*>& vertices, const ElementHandle& model)
{
    for (const CVertexO* vertex : vertices)
        addToGroup(vertex, model);
}

} // namespace zeb::collision
