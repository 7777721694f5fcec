/*
 * Turns contact faces into a new time step. Faces are collected in m_OpenStep between start and
 * finish, split into regions, and each region becomes a group linked to the groups of the previous
 * step with which it shares faces. Several of these functions call one another with m_Lock held,
 * so it must be a lock that its writer may take again.
 */
#include "kernel/log/logger.h"
#include "mesh/contact/regions.h"
#include "module_collision/groups/collisiongroups.h"
#include "module_collision/groups/hues.h"
#include "module_collision/groups/stepindex.h"

using zeb::log::Logger;
using zeb::scene::CFaceO;

namespace zeb::collision {

namespace {

// Goes from pointers to indices and back, since the search for regions works on indices.
std::vector<Region> findRegions(const zeb::scene::CMeshO& mesh, const std::unordered_set<const CFaceO*>& faces)
{
    using mesh::contact::Adjacency;
    mesh::contact::Indices indices;
    for (const CFaceO* face : faces)
        indices.push_back(mesh.face.indexOf(face));

    std::vector<Region> regions;
    const Adjacency adjacency = CollisionGroups::usesFaceAdjacency() ? Adjacency::Edge : Adjacency::Vertex;
    for (const mesh::contact::Region& found : regionsOf(mesh, std::move(indices), adjacency)) {
        FaceSet& region = regions.emplace_back().faces;
        region.reserve(found.faces.size());
        // The hint makes this cheap when the indices ascend; another order gives the same set,
        // only more slowly.
        for (const std::uint32_t index : found.faces)
            region.insert(region.end(), &mesh.face[index]);
    }
    return regions;
}

// The region continues the group with which it shares most faces, the first of them on a tie: with
// 5, 9 and 9 shared faces, the second. All three become predecessors. Two regions can continue the
// same group and then have the same ID.
std::unique_ptr<CollisionGroup> makeGroup(Region region, const std::vector<StepIndex::Overlap>& overlaps, long freeID)
{
    const auto largest = std::max_element(overlaps.begin(), overlaps.end(),
                                          [](const auto& a, const auto& b) { return a.sharedFaces < b.sharedFaces; });
    // For an empty list, largest is the end and must not be dereferenced.
    const CollisionGroup* const continued = overlaps.empty() ? nullptr : largest->group;
    auto group = std::make_unique<CollisionGroup>(continued ? continued->getID() : freeID,
                                                  CollisionGroups::usesFaceAdjacency(), std::move(region));
    if (continued) {
        group->setName(continued->getName());
        group->setColor(continued->getColor());
    }
    // Also serves a group that continues one without a valid colour.
    if (!group->getColor().isValid())
        group->setColor(nextRandomColor());
    for (const StepIndex::Overlap& overlap : overlaps)
        group->addGroupReference(overlap.group);
    return group;
}

} // namespace

void CollisionGroups::appendTimeStep(std::vector<Region> regions, const zeb::scene::Pose* pose)
{
    const std::unique_lock lock(m_Lock);
    std::optional<StepIndex> before;
    if (m_CalculatePredecessors && !regions.empty() && !m_Steps.empty())
        before.emplace(meshOf(*m_Model), m_Steps.back().groups);

    GroupList groups;
    // The overlaps are found before the region is moved away. The counter rises for each region,
    // even if its number is not used: at 7, a region that continues group 3 gets ID 3, and a new
    // one after it gets 8.
    for (Region& region : regions) {
        const auto overlaps = before ? before->findOverlaps(region.faces) : std::vector<StepIndex::Overlap>();
        groups.append(makeGroup(std::move(region), overlaps, m_GroupNameCounter++));
    }
    // The destructor walks the last step once more to clear the thread's array, so it must run
    // before pushStep() changes m_Steps.
    before.reset();
    pushStep(std::move(groups), nextRandomColor(), sharePose(pose ? *pose : zeb::scene::getPose(*m_Model)));
    sort(m_Steps.size() - 1);
}

void CollisionGroups::startNewCollisionForTimeT()
{
    const std::unique_lock lock(m_Lock);
    // A step left open is finished and kept, not dropped.
    if (m_OpenStep) {
        Logger::log(1000, "Calling startNewCollisionForTimeT without calling finishNewCollisionForTimeT!");
        finishNewCollisionForTimeT();
    }
    ++m_FillCount;
    m_OpenStep.emplace();
}

bool CollisionGroups::addNewCollisonFace(const Face* face)
{
    const std::unique_lock lock(m_Lock);
    // A reset may have dropped the step.
    return m_OpenStep && m_OpenStep->insert(face).second;
}

// Takes the faces one after another on the calling thread. For 250 faces and a chunk size of 100,
// progress gets 40, 80 and 100. A chunk size below 1 counts as 1, and without faces there is no
// call.
void CollisionGroups::addNewCollisonFacesParallel(const FaceSet& faces, bool, int chunkSize,
                                                  const std::function<void(int)>& progress)
{
    std::size_t added = 0;
    for (const Face* face : faces) {
        addNewCollisonFace(face);
        if (++added % std::max(chunkSize, 1) == 0 || added == faces.size())
            progress(int(float(added) / float(faces.size()) * 100.0));
    }
}

void CollisionGroups::finishNewCollisionForTimeT()
{
    const std::unique_lock lock(m_Lock);
    if (!m_OpenStep) {
        Logger::log(1000, "Calling finishNewCollisionForTimeT without calling startNewCollisionForTimeT!");
        // Goes on with no faces, so that a time step is added all the same.
        m_OpenStep.emplace();
    }
    appendTimeStep(findRegions(meshOf(*m_Model), *std::exchange(m_OpenStep, std::nullopt)));
}

} // namespace zeb::collision
