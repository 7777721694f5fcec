/*
 * Turns the near seats of one body into a sorted list of vertices and into the patch of faces
 * around them. Both name a vertex by its slot and must agree on it: the position of a leaf in
 * Nearness::leaves is also its number in Slots. Both also count first, so that threads can fill
 * separate stretches of one array without a lock.
 */
#include "mesh/contact/patch.h"

#include <bitset>

namespace zeb::mesh::contact {
namespace {

constexpr std::size_t LeavesForOneThread = 512;

} // namespace

Entries Nearness::vertices(const Tree& tree, const scene::CMeshO& mesh) const
{
    // Counts of 3, 1 and 4 become the begins 0, 3 and 4, with a sum of 8.
    Indices begins(leaves.size());
    for (std::size_t i = 0; i < leaves.size(); ++i)
        begins[i] = std::uint32_t(std::bitset<Tree::LeafSize>(leaves[i]->seats).count());
    Entries entries(parallel::sumUp(begins), tree.workshop());
    const auto list = [&](std::size_t begin, std::size_t end, std::size_t) {
        Entry* entry = &entries[begins[begin]];
        for (std::size_t i = begin; i < end; ++i) {
            for (Lanes seats = leaves[i]->seats; seats;) {
                const std::uint32_t lane = takeLane(seats);
                *entry++ = {tree.index(leaves[i]->leaf * Tree::LeafSize + lane),
                            std::uint32_t(i * Tree::LeafSize + lane)};
            }
        }
    };
    parallel::forBlocks(leaves.size(), list, 2 * LeavesForOneThread);
    return sortedByIndex(entries, mesh.vert.size());
}

std::size_t Patch::size() const
{
    std::size_t count = 0;
    for (const Span<Face>& piece : pieces)
        count += piece.size();
    return count;
}

/// A contact face belongs to a leaf in contact or to one of its guests, and has its corners there or with their hosts.
Patch contactFaces(const Tree& tree, const Nearness& nearness)
{
    Slots slots(tree.leafCount());
    const auto addRing = [&](Span<const std::uint32_t> (Tree::*neighbours)(std::uint32_t) const) {
        // The count is fixed beforehand, so leaves added on the way do not bring in their own
        // neighbours.
        for (std::size_t i = 0, count = slots.leaves().size(); i < count; ++i) {
            for (const std::uint32_t leaf : (tree.*neighbours)(slots.leaves()[i]))
                slots.add(leaf);
        }
    };
    // These go first and must be distinct, so that leaf i gets number i. Nearness::distance() and
    // the near seats below rely on it.
    for (const NearLeaf* near : nearness.leaves)
        slots.add(near->leaf);
    addRing(&Tree::guests);
    const std::size_t ownerCount = slots.leaves().size();
    // Hosts only lend corners, so they come after the owners are counted. Without them, of() would
    // find no number for some corners.
    addRing(&Tree::hosts);

    std::vector<Lanes> nearSeats(slots.leaves().size());
    for (std::size_t i = 0; i < nearness.leaves.size(); ++i)
        nearSeats[i] = nearness.leaves[i]->seats;
    const auto isNear = [&](std::uint32_t slot) {
        return nearSeats[slot / Tree::LeafSize] >> slot % Tree::LeafSize & 1;
    };

    // Room for all faces of the owners, near or not: 1200 owners make pieces of 512, 512 and 176
    // leaves.
    Indices begins(parallel::blockCount(ownerCount, LeavesForOneThread));
    for (std::size_t i = 0; i < ownerCount; ++i)
        begins[i / LeavesForOneThread] += std::uint32_t(tree.faces(slots.leaves()[i]).size());
    Patch patch{{parallel::sumUp(begins), tree.workshop()}};
    patch.slotCount = slots.size();
    patch.pieces.resize(begins.size());
    const auto fillPiece = [&](std::size_t begin, std::size_t end, std::size_t piece) {
        Patch::Face *const first = patch.room.begin() + begins[piece], *last = first;
        for (std::size_t i = begin; i < end; ++i) {
            for (const Tree::Face& face : tree.faces(slots.leaves()[i])) {
                const std::uint32_t a = slots.of(face.seats[0]), b = slots.of(face.seats[1]),
                                    c = slots.of(face.seats[2]);
                *last = {{a, b, c}, face.index};
                // A face that is not kept is overwritten by the next, so a piece may end before
                // its stretch does.
                last += isNear(a) | isNear(b) | isNear(c); // no branch to guess wrongly
            }
        }
        patch.pieces[piece] = {first, last};
    };
    parallel::forBlocks(ownerCount, fillPiece, LeavesForOneThread);
    return patch;
}

} // namespace zeb::mesh::contact
