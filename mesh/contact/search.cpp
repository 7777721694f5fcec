/*
 * Finds the connected contact regions of each body, or whether a sampled vertex is in contact.
 * Both searches set up a Stage, split its links into branches and run these in parallel when there
 * are many. For the regions, the leaves found go into one shared buffer, are gathered by body and
 * merged where partners found the same leaf, and then go to contactRegions(). The sample test
 * needs one direction of each pair only, and skips what is left after a hit.
 */
#include "mesh/contact/search.h"

#include "mesh/contact/patch.h"
#include "mesh/contact/sample.h"

namespace zeb::mesh::contact {
namespace {

// Less is done before other threads have woken up.
constexpr std::size_t ManyBranches = 48;
constexpr std::size_t ManyLeaves = 512;

/// Makes one of the entries that several partners have left for a leaf.
void keepNearest(std::vector<NearLeaf*>& leaves)
{
    const auto isBefore = [](const NearLeaf* a, const NearLeaf* b) { return a->leaf < b->leaf; };
    // The merge below compares neighbours only, so equal leaves must stand side by side.
    if (!std::is_sorted(leaves.begin(), leaves.end(), isBefore))
        std::sort(leaves.begin(), leaves.end(), isBefore);
    std::size_t count = 0;
    for (NearLeaf* next : leaves) {
        if (count == 0 || leaves[count - 1]->leaf != next->leaf) {
            // Packing in place is possible because count never overtakes the entry being read.
            leaves[count++] = next;
            continue;
        }
        NearLeaf& kept = *leaves[count - 1];
        kept.seats |= next->seats;
        for (std::size_t seat = 0; seat < Tree::LeafSize; ++seat)
            kept.distances[seat] = std::min(kept.distances[seat], next->distances[seat]);
    }
    leaves.resize(count);
}

bool holdsAny(const Sample& sample, const Tree& tree, const Branch& branch)
{
    BranchLeaves room;
    for (const NearLeaf& near : search(branch, room)) {
        for (Lanes seats = near.seats; seats;) {
            // Seats that repeat a vertex do no harm here, as rank() goes by the vertex's index.
            if (sample.contains(tree.rank(near.leaf * Tree::LeafSize + takeLane(seats))))
                return true;
        }
    }
    return false;
}

/// The sample is asked only about vertices in contact, so the trees rule out as much as in any search.
bool sampleTouches(const Link& link, int percent)
{
    const Tree& tree = *link.seeker.tree;
    const Sample sample(tree.liveCount(), percent);
    std::vector<Branch> branches;
    addBranches(link, branches);
    std::atomic<bool> isFound{false};
    parallel::runIf(branches.size() >= ManyBranches, branches.size(), [&](std::size_t i) {
        // The flag only ever turns true, so a thread that reads it too early does one search more
        // and changes no result.
        if (!isFound && holdsAny(sample, tree, branches[i]))
            isFound = true;
    });
    return isFound;
}

} // namespace

std::vector<Regions> findRegions(const Arrangement& arrangement, Adjacency adjacency)
{
    const Stage stage(arrangement);
    std::vector<Branch> branches;
    // Both ways, because each body of a pair needs its own vertices in contact.
    for (const Stage::Meeting& meeting : stage.meetings()) {
        addBranches(meeting.forth, branches);
        addBranches(meeting.back, branches);
    }
    std::vector<Regions> regions(arrangement.bodies.size());
    if (branches.empty())
        return regions;

    // Packed, so that no more memory is touched than the contact is worth.
    Buffer<NearLeaf> leaves(branches.size() * Branch::MostLeaves, branches[0].link->seeker.tree->workshop());
    std::atomic<std::size_t> leafCount{0};
    std::vector<Span<NearLeaf>> found(branches.size());
    parallel::runIf(branches.size() >= ManyBranches, branches.size(), [&](std::size_t i) {
        BranchLeaves room;
        const Span<NearLeaf> near = search(branches[i], room);
        // The atomic addition reserves a stretch that no other thread gets: finds of 3 and 2
        // leaves start at 0 and 3, or at 2 and 0. Since found[i] goes by branch, the order of
        // gathering does not depend on which came first.
        NearLeaf* const place = leaves.begin() + leafCount.fetch_add(near.size());
        found[i] = {place, std::copy(near.begin(), near.end(), place)};
    });

    parallel::runIf(leafCount >= ManyLeaves, regions.size(), [&](std::size_t body) {
        Nearness nearness;
        for (std::size_t i = 0; i < branches.size(); ++i) {
            // Compares addresses. A body without an actor has null here, matches no branch and
            // keeps its empty regions.
            if (&branches[i].link->seeker != stage.actor(body))
                continue;
            for (NearLeaf& leaf : found[i])
                nearness.leaves.push_back(&leaf);
        }
        if (nearness.leaves.empty())
            return;
        // This changes entries of the shared buffer without a lock: each entry belongs to one
        // seeker, and so to one task.
        keepNearest(nearness.leaves);
        const scene::CMeshO& mesh = arrangement.bodies[body].shape->mesh();
        regions[body] = contactRegions(mesh, *stage.actor(body)->tree, nearness, adjacency);
    });
    return regions;
}

bool sampleTouches(const Arrangement& arrangement, int percent)
{
    const Stage stage(arrangement);
    return std::any_of(stage.meetings().begin(), stage.meetings().end(),
                       [&](const Stage::Meeting& meeting) { return sampleTouches(meeting.forth, percent); });
}

} // namespace zeb::mesh::contact
