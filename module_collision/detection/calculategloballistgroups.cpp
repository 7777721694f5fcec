/*
 * Translates the regions around contact vertices from indices into the face pointers and distances
 * that groups use. The constructor finds the regions of all bodies once; the getters only convert
 * those of one body. Both converters build their containers without sorting, and so depend on
 * ascending indices.
 */
#include "module_collision/detection/calculategloballistgroups.h"

#include "mesh/contact/buffer.h"

namespace contact = zeb::mesh::contact;
using boost::container::ordered_unique_range;
using zeb::scene::CMeshO;

namespace zeb::collision {

namespace {

FaceSet toFaceSet(const CMeshO& mesh, const contact::Indices& ascending)
{
    FaceSet::sequence_type faces;
    contact::reserveWarm(faces, ascending.size());
    // Leaves the pointers unset, since the transform below overwrites each of them.
    faces.resize(ascending.size(), boost::container::default_init);
    std::transform(ascending.begin(), ascending.end(), faces.begin(), [&](std::uint32_t i) { return &mesh.face[i]; });
    FaceSet set;
    // The tag promises sorted, unique elements, and lookups would fail without that. Ascending
    // indices such as 2, 5, 9 give ascending addresses, because the faces lie in one vector.
    set.adopt_sequence(ordered_unique_range, std::move(faces));
    return set;
}

DistanceField toDistanceField(const CMeshO& mesh, const contact::NearVertices& vertices)
{
    DistanceField::sequence_type distances;
    contact::reserveWarm(distances, vertices.size());
    for (const contact::NearVertex& vertex : vertices)
        distances.emplace_back(&mesh.vert[vertex.index], vertex.distance);
    DistanceField field;
    field.adopt_sequence(ordered_unique_range, std::move(distances));
    return field;
}

} // namespace

CalculateGlobalListGroups::CalculateGlobalListGroups(const contact::Arrangement& arrangement,
                                                     contact::Adjacency adjacency)
    : m_Bodies(arrangement.bodies)
    , m_Regions(contact::findRegions(arrangement, adjacency))
{
}

std::vector<Region> CalculateGlobalListGroups::getRegions(std::size_t body, bool withDistances) const
{
    const CMeshO& mesh = m_Bodies[body].shape->mesh();
    std::vector<Region> regions;
    regions.reserve(m_Regions[body].size());
    for (const contact::Region& region : m_Regions[body])
        regions.push_back(
            {toFaceSet(mesh, region.faces), withDistances ? toDistanceField(mesh, region.vertices) : DistanceField()});
    return regions;
}

FaceSet CalculateGlobalListGroups::getFaces(std::size_t body) const
{
    contact::Indices faces;
    for (const contact::Region& region : m_Regions[body])
        faces.insert(faces.end(), region.faces.begin(), region.faces.end());
    // A single region is already ascending. Joined ones need not be: {1, 7} and {3, 4} give 1, 7,
    // 3, 4. Connected regions share no face, so no duplicates have to go.
    if (m_Regions[body].size() > 1)
        std::sort(faces.begin(), faces.end());
    return toFaceSet(m_Bodies[body].shape->mesh(), faces);
}

} // namespace zeb::collision
