/*
 * Finds out which faces of two groups, or of two containers in one step, intersect once each side
 * is placed by its matrix. A query builds a Side for either party and hands both lists of
 * triangles to the contact functions. These answer with positions in the lists, which the Side
 * they belong to turns back into faces. A Side for a container locks it while being built; one for
 * a single group takes no lock, so there the caller has to hold it.
 */
#include "mesh/contact/triangles.h"
#include "module_collision/detection/placing.h"
#include "module_collision/groups/collisiongroups.h"

namespace contact = zeb::mesh::contact;
using zeb::math::Matrix4;
using zeb::scene::SceneElement;

namespace zeb::collision {

namespace {

/// The faces of one side of a query, each placed once.
class Side
{
public:
    Side(const CollisionGroup* group, const Matrix4& matrix) { add(*group, matrix); }
    Side(const CollisionGroups* groups, unsigned long t, const Matrix4& matrix)
    {
        // Released when the constructor ends, so a query does not itself hold the locks of both
        // containers at once. Later work uses only the copied pointers and placed triangles. An
        // empty step is no error and gives a side without triangles.
        const std::shared_lock lock(groups->getLock());
        const GroupList* step = groups->getCollisionGroupTimeT(t);
        if (!step)
            throw zeb::Exception("Face collision with wrong index");
        for (const CollisionGroup* group : *step)
            add(*group, matrix);
    }

    bool meets(const Side& other) const { return contact::anyIntersect(m_Placed, other.m_Placed); }

    void collectTargets(const Side& other, FaceSet& others) const
    {
        // The second list holds positions in the other side, so that side has to translate them.
        other.insertInto(others, contact::findIntersecting(m_Placed, other.m_Placed).second);
    }

    void collectBoth(const Side& other, const SceneElement* myModel, const SceneElement* otherModel,
                     ModelFaceMap& faces) const
    {
        const contact::Intersecting found = contact::findIntersecting(m_Placed, other.m_Placed);
        // Every intersection has a face on both sides, so one list is enough to check. Returning
        // here keeps the map free of empty entries, which the lookups below would create.
        if (found.first.empty())
            return;
        insertInto(faces[myModel], found.first);
        other.insertInto(faces[otherModel], found.second);
    }

private:
    void add(const CollisionGroup& group, const Matrix4& matrix)
    {
        const contact::Matrix placement = toContactMatrix(matrix);
        m_Faces.insert(m_Faces.end(), group.getFaces().begin(), group.getFaces().end());
        // Follows the capacity and not the size, so that m_Placed grows in the same big strides as
        // m_Faces. Reserving the exact size for each group could move all triangles every time.
        m_Placed.reserve(m_Faces.capacity());
        for (const CollisionGroup::Face* face : group.getFaces())
            m_Placed.push_back(contact::place(placement, *face));
    }

    void insertInto(FaceSet& faces, const contact::Indices& places) const
    {
        // Collected first and inserted as one range, because single inserts into a sorted vector
        // shift its tail each time. Faces that the set has already stay, so results of several
        // queries can add up in it.
        std::vector<const CollisionGroup::Face*> chosen;
        chosen.reserve(places.size());
        for (const std::uint32_t place : places)
            chosen.push_back(m_Faces[place]);
        faces.insert(chosen.begin(), chosen.end());
    }

    // Runs parallel to m_Placed: position 3 in a contact result means the triangle m_Placed[3] and
    // the face m_Faces[3]. Both must be filled in the same order.
    std::vector<const CollisionGroup::Face*> m_Faces;
    contact::Triangles m_Placed;
};

} // namespace

bool CollisionGroup::faceCollides(const Face* a, const Face* b, const Matrix& placeA, const Matrix& placeB)
{
    return contact::intersect(contact::place(toContactMatrix(placeA), *a), contact::place(toContactMatrix(placeB), *b));
}

bool CollisionGroup::hasFaceCollision(const CollisionGroup* other, const Matrix& mine, const Matrix& others, bool) const
{
    return Side(this, mine).meets(Side(other, others));
}

void CollisionGroup::calculateTargetCollidingFaces(const CollisionGroup* other, const Matrix& mine,
                                                   const Matrix& others, FaceSet& faces) const
{
    Side(this, mine).collectTargets(Side(other, others), faces);
}

void CollisionGroup::calculateCollidingFacesPerModel(const CollisionGroup* other, const Matrix& mine,
                                                     const Matrix& others, const SceneElement* myModel,
                                                     const SceneElement* otherModel, ModelFaceMap& faces) const
{
    Side(this, mine).collectBoth(Side(other, others), myModel, otherModel, faces);
}

bool CollisionGroups::hasFaceCollision(unsigned long t, const CollisionGroups* other, const Matrix& mine,
                                       const Matrix& others) const
{
    return Side(this, t, mine).meets(Side(other, t, others));
}

void CollisionGroups::calculateTargetCollidingFaces(unsigned long t, const CollisionGroups* other, const Matrix& mine,
                                                    const Matrix& others, FaceSet& faces) const
{
    Side(this, t, mine).collectTargets(Side(other, t, others), faces);
}

void CollisionGroups::calculateCollidingFacesPerModel(unsigned long t, const CollisionGroups* other, const Matrix& mine,
                                                      const Matrix& others, ModelFaceMap& faces) const
{
    Side(this, t, mine).collectBoth(Side(other, t, others), getSceneElement(), other->getSceneElement(), faces);
}

} // namespace zeb::collision
