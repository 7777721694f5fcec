/*
 * Keeps the faces, distances, predecessors and attributes of one contact region, and derives its
 * area, normal and border from the faces. Changes of the faces end in facesChanged, which marks
 * the area as unknown and, on request, the normal too; the getters compute them when next asked.
 * Faces, vertices and distances lie in flat containers sorted by address, so bulk operations are
 * single ordered passes whose result needs no sorting.
 */
#include "module_collision/groups/collisiongroup.h"

#include "kernel/main/event/fire.h"
#include "mesh/contact/regions.h"
#include "module_collision/collisionevents.h"
#include "module_collision/groups/collisiongroups.h"

#include <algorithm>

using boost::container::ordered_unique_range;
using zeb::math::Vector4;
using zeb::scene::CFaceO;
using zeb::scene::CVertexO;

namespace zeb::collision {

namespace {

/// One bit for each element of a mesh between two of them.
template <class Element>
class Marks
{
public:
    // Both must point into the same array, and last is included: elements 10 to 14 take 5 bits.
    Marks(const Element* first, const Element* last)
        : mp_First(first)
        , m_Bits(last - first + 1)
    {
    }

    bool operator[](const Element* element) const { return covers(element) && m_Bits[element - mp_First]; }
    void set(const Element* element, bool value)
    {
        if (covers(element))
            m_Bits[element - mp_First] = value;
    }

private:
    // An element before the first gives a negative difference, which turns into a huge unsigned
    // number, so one comparison rejects both sides. Such elements read as unmarked, and setting
    // them does nothing.
    bool covers(const Element* element) const { return std::size_t(element - mp_First) < m_Bits.size(); }

    const Element* mp_First;
    std::vector<bool> m_Bits;
};

/// For a key that both have, the first one's entry is taken.
template <class Sorted>
Sorted unite(const Sorted& first, const Sorted& second)
{
    // The union of two sorted inputs comes out sorted and without duplicates, which is what
    // ordered_unique_range promises to the container.
    typename Sorted::sequence_type all;
    all.reserve(first.size() + second.size());
    std::set_union(first.begin(), first.end(), second.begin(), second.end(), std::back_inserter(all),
                   first.value_comp());
    Sorted united;
    united.adopt_sequence(ordered_unique_range, std::move(all));
    return united;
}

/// The test sees the entries in their order.
template <class Sorted, class Test>
void eraseIf(Sorted& sorted, const Test& test)
{
    // The container is empty until the sequence is handed back, so the test must not look into it.
    typename Sorted::sequence_type all = sorted.extract_sequence();
    all.erase(std::remove_if(all.begin(), all.end(), test), all.end());
    sorted.adopt_sequence(ordered_unique_range, std::move(all));
}

VertexSet cornersOf(const FaceSet& faces)
{
    VertexSet::sequence_type all;
    all.reserve(3 * faces.size());
    for (const CFaceO* face : faces)
        all.insert(all.end(), {face->V(0), face->V(1), face->V(2)});
    return toSet<VertexSet>(std::move(all));
}

void dropLoneDistances(DistanceField& distances, const std::vector<const CFaceO*>& removed, const FaceSet& remaining)
{
    if (distances.empty())
        return;
    Marks<CVertexO> isLone(distances.begin()->first, distances.rbegin()->first);
    const auto markCorners = [&isLone](const auto& faces, bool value) {
        for (const CFaceO* face : faces)
            for (int corner = 0; corner < 3; ++corner)
                isLone.set(face->V(corner), value);
    };
    // The order counts: corners of removed faces are marked, then those still in use are cleared.
    // If ABC goes and BCD stays, A, B and C are marked, B and C cleared, and only A loses its
    // distance.
    markCorners(removed, true);
    markCorners(remaining, false);
    eraseIf(distances, [&isLone](const auto& entry) { return isLone[entry.first]; });
}

Vector4 meanNormalOf(const FaceSet& faces)
{
    if (faces.empty())
        return {0, 0, 0, 0};
    vcg::Point3<double> sum;
    for (const CFaceO* face : faces)
        sum += face->N();
    const vcg::Point3<double> mean = normalized(sum / double(faces.size()));
    return {mean[0], mean[1], mean[2], 0};
}

Vector4 negated(const Vector4& v)
{
    return {-v[0], -v[1], -v[2], -v[3]};
}

} // namespace

CollisionGroup::CollisionGroup(long id, bool faceAdjacency)
    : CollisionGroup(id, faceAdjacency, Region())
{
}

// The region's corners do not enter the vertex adjacency set, so without face adjacency isAdjacent
// finds nothing until faces are added.
CollisionGroup::CollisionGroup(long id, bool faceAdjacency, Region region)
    : m_ID(id)
    , m_Name(QString::number(id))
    , m_Faces(std::move(region.faces))
    , m_Distances(std::move(region.distances))
    , m_FaceAdjacency(faceAdjacency)
{
}

CollisionGroup::~CollisionGroup()
{
    fire(events::COLLISIONGROUP_DELETED);
}

std::unique_ptr<CollisionGroup> CollisionGroup::clone() const
{
    // The copy belongs to no container and fires no events. Area and normal go along, known or
    // not, to spare computing them again.
    auto copy = std::make_unique<CollisionGroup>(m_ID, m_FaceAdjacency, Region{m_Faces, m_Distances});
    copy->m_Name = m_Name;
    copy->m_Comment = m_Comment;
    copy->m_Color = m_Color;
    copy->m_AdjacentVertices = m_AdjacentVertices;
    copy->m_NormalInverted = m_NormalInverted;
    copy->m_RightAligned = m_RightAligned;
    copy->m_Highlighted = isHighLighted();
    copy->m_Area = m_Area.load();
    copy->m_Normal = m_Normal.get();
    return copy;
}

void CollisionGroup::raiseRevision()
{
    if (mp_Container)
        ++mp_Container->m_Revision;
}

void CollisionGroup::fire(unsigned long event, const void* data) const
{
    if (m_FiresEvents)
        zeb::main::fire(event, data, this);
}

void CollisionGroup::setName(const QString& name)
{
    if (name == m_Name)
        return;
    const QString oldName = std::exchange(m_Name, name);
    raiseRevision();
    fire(events::COLLISIONGROUP_RENAMED, &oldName);
}

void CollisionGroup::setColor(const QColor& color)
{
    m_Color = color;
    raiseRevision();
}

void CollisionGroup::setCollisionComment(const QString& comment)
{
    m_Comment = comment.trimmed();
    raiseRevision();
}

void CollisionGroup::setHighlighted(bool highlighted)
{
    // Threads that hold only the read lock may set this at once. The exchange lets just the one
    // that really flips the value raise the revision.
    if (m_Highlighted.exchange(highlighted) != highlighted)
        raiseRevision();
}

void CollisionGroup::setNormalInverted(bool inverted)
{
    if (std::exchange(m_NormalInverted, inverted) == inverted)
        return;
    // A known normal is turned round in place; an unknown one stays unknown, as getNormal applies
    // the flag when it computes it.
    if (const std::optional<Vector4> normal = m_Normal.get())
        m_Normal = negated(*normal);
    raiseRevision();
    fire(events::COLLISIONGROUP_NORMAL_CHANGED);
}

void CollisionGroup::setRightAligned(bool rightAligned)
{
    if (std::exchange(m_RightAligned, rightAligned) == rightAligned)
        return;
    raiseRevision();
    fire(events::COLLISIONGROUP_NORMAL_CHANGED);
}

void CollisionGroup::facesChanged(bool resetNormal)
{
    // Negative means unknown. With resetNormal false a known normal stays, though it was averaged
    // over the earlier faces.
    m_Area = -1;
    raiseRevision();
    if (resetNormal)
        resetGroupNormal();
}

void CollisionGroup::noteCorners(const FaceSet& faces)
{
    if (!m_FaceAdjacency)
        m_AdjacentVertices = unite(m_AdjacentVertices, cornersOf(faces));
}

void CollisionGroup::addFace(const Face* face)
{
    m_Faces.insert(face);
    if (!m_FaceAdjacency)
        for (int corner = 0; corner < 3; ++corner)
            m_AdjacentVertices.insert(face->V(corner));
    facesChanged(true);
}

void CollisionGroup::addFaces(const FaceSet& faces)
{
    noteCorners(faces);
    m_Faces = unite(m_Faces, faces);
    facesChanged(true);
}

void CollisionGroup::initWithFaceSet(FaceSet faces)
{
    // Has to come before the move, which takes the faces away. Corners noted for earlier faces
    // stay in the adjacency set.
    noteCorners(faces);
    m_Faces = std::move(faces);
    facesChanged(true);
}

void CollisionGroup::removeFace(const Face* face, bool resetNormal)
{
    FaceSet faces;
    faces.insert(face);
    removeFaces(faces, resetNormal);
}

bool CollisionGroup::removeFaces(const FaceSet& faces, bool resetNormal)
{
    std::vector<const Face*> removed;
    // Walks both sorted sets in step, so the given set must not be the group's own. With faces 2
    // and 9 here and 1, 3, 4, 5, 9 to remove, face 2 moves next on to 3 and stays; face 9 finds 3
    // and 4 too small, leaps to 9 and goes.
    auto next = faces.begin();
    eraseIf(m_Faces, [&](const Face* face) {
        // A small group leaps through a large set; a large one mostly needs a single step.
        if (next != faces.end() && *next < face && ++next != faces.end() && *next < face)
            next = std::lower_bound(next, faces.end(), face);
        const bool goes = next != faces.end() && *next == face;
        if (goes)
            removed.push_back(face);
        return goes;
    });
    if (removed.empty())
        return false;
    // Needs m_Faces in its new state, to tell which corners are still in use.
    dropLoneDistances(m_Distances, removed, m_Faces);
    facesChanged(resetNormal);
    return true;
}

void CollisionGroup::merge(CollisionGroup* other)
{
    if (other == this)
        return;
    for (CollisionGroup* predecessor : std::exchange(other->m_PreCursors, {}))
        addGroupReference(predecessor);
    m_Faces = unite(m_Faces, std::exchange(other->m_Faces, FaceSet()));
    const DistanceField theirs = std::exchange(other->m_Distances, DistanceField());
    // unite prefers its first argument, so the larger field goes first; at equal size this group's
    // values win.
    m_Distances = theirs.size() > m_Distances.size() ? unite(theirs, m_Distances) : unite(m_Distances, theirs);
    if (!m_FaceAdjacency)
        m_AdjacentVertices = unite(m_AdjacentVertices, other->m_AdjacentVertices);
    // The other group lives on without faces, distances or predecessors; its normal is left as it
    // was.
    other->facesChanged(false);
    facesChanged(true);
}

bool CollisionGroup::isAdjacent(const Face* face) const
{
    // Without face adjacency a single shared corner is enough. Once the vertex set is cleared, the
    // answer is false for every face until others are added.
    for (int i = 0; i < 3; ++i)
        if (m_FaceAdjacency ? m_Faces.contains(face->neighbour(i).face) : m_AdjacentVertices.contains(face->V(i)))
            return true;
    return false;
}

bool CollisionGroup::isAdjacent(const CollisionGroup* other) const
{
    // Not symmetric: this group's adjacency setting and vertex set decide, and the time grows with
    // the other's faces.
    return std::any_of(other->m_Faces.begin(), other->m_Faces.end(),
                       [this](const Face* face) { return isAdjacent(face); });
}

void CollisionGroup::clearVertexAdjacencySet()
{
    VertexSet().swap(m_AdjacentVertices);
}

double CollisionGroup::calculateArea(const FaceSet& faces)
{
    double area = 0;
    for (const Face* face : faces)
        area += mesh::contact::areaOf(*face);
    return area;
}

double CollisionGroup::getArea() const
{
    // Readers may get here together; each computes the same sum, so it does not matter whose is
    // stored. An empty group has area 0, which counts as known.
    if (m_Area < 0)
        m_Area = calculateArea(m_Faces);
    return m_Area;
}

double CollisionGroup::getAreaOfSelectedFaces() const
{
    double area = 0;
    for (const Face* face : m_Faces)
        if (face->flags() & scene::FaceFlag::Selected)
            area += mesh::contact::areaOf(*face);
    return area;
}

std::vector<CollisionGroup::Edge> CollisionGroup::getBorder() const
{
    if (m_Faces.empty())
        return {};
    // The set is sorted by address, so its two ends span all members.
    Marks<Face> isMember(*m_Faces.begin(), *m_Faces.rbegin());
    for (const Face* face : m_Faces)
        isMember.set(face, true);

    // An edge is on the border when nothing lies across it, when the face is its own neighbour, or
    // when the neighbour is no member. Two triangles with a common edge give 6 - 2 = 4 edges.
    std::vector<Edge> border;
    for (const Face* face : m_Faces)
        for (int edge = 0; edge < 3; ++edge)
            if (const Face* across = face->neighbour(edge).face; !across || across == face || !isMember[across])
                border.emplace_back(face->V(edge), face->V((edge + 1) % 3));
    return border;
}

double CollisionGroup::getPerimeter() const
{
    double perimeter = 0;
    for (const auto& [from, to] : getBorder())
        perimeter += length(from->P() - to->P());
    return perimeter;
}

Vector4 CollisionGroup::getNormal() const
{
    return m_Normal.with([this](std::optional<Vector4>& normal) {
        if (!normal) {
            const Vector4 mean = meanNormalOf(m_Faces);
            normal = m_NormalInverted ? negated(mean) : mean;
        }
        return *normal;
    });
}

void CollisionGroup::resetGroupNormal()
{
    m_Normal = std::nullopt;
    raiseRevision();
    fire(events::COLLISIONGROUP_NORMAL_CHANGED);
}

void CollisionGroup::addGroupReference(CollisionGroup* predecessor)
{
    if (std::find(m_PreCursors.begin(), m_PreCursors.end(), predecessor) != m_PreCursors.end())
        return;
    // The list stays sorted by place in the step: adding place 1 to places 0 and 2 gives 0, 1, 2.
    // The places must be up to date by then.
    m_PreCursors.insert(std::upper_bound(m_PreCursors.begin(), m_PreCursors.end(), predecessor, &comesFirstInStep),
                        predecessor);
    raiseRevision();
}

bool CollisionGroup::comesFirstInStep(const CollisionGroup* a, const CollisionGroup* b)
{
    return a->m_PlaceInStep < b->m_PlaceInStep;
}

void CollisionGroup::clearGroupReferences()
{
    m_PreCursors.clear();
    raiseRevision();
}

void CollisionGroup::changePreCursorIfNecessary(CollisionGroup* old, CollisionGroup* replacement)
{
    const auto found = std::find(m_PreCursors.begin(), m_PreCursors.end(), old);
    if (found == m_PreCursors.end())
        return;
    m_PreCursors.erase(found);
    if (replacement)
        addGroupReference(replacement);
    // addGroupReference raises nothing when the replacement is a predecessor already, so the
    // removal is counted here.
    raiseRevision();
}

void CollisionGroup::setDistance(const Vertex* vertex, double distance)
{
    m_Distances[vertex] = distance;
    raiseRevision();
}

void CollisionGroup::applyDistanceField(const DistanceField& distances)
{
    if (distances.empty())
        return;
    DistanceField ofCorners;
    for (const Vertex* corner : cornersOf(m_Faces))
        if (const auto found = distances.find(corner); found != distances.end())
            ofCorners.insert(ofCorners.end(), *found);
    // Own values win: with A at 0.5 here, and A at 0.2 and B at 0.3 coming in, A stays 0.5 and B
    // becomes 0.3.
    m_Distances = unite(m_Distances, ofCorners);
    raiseRevision();
}

void CollisionGroup::clearDistField()
{
    DistanceField().swap(m_Distances);
    raiseRevision();
}

} // namespace zeb::collision
