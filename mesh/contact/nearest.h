#pragma once

#include "mesh/contact/stage.h"

/// The search for vertices in contact.
///
/// The seeker's tree is walked down with a *front*: the few nodes of the target that are still in reach. A branch whose
/// front runs empty is done. At a leaf, its vertices go through the front together, the nearest box first, and each
/// draws in its own reach to the nearest partner so far; so a large distance costs little more than a small one. All
/// that is done in floats. Only the partners that remain within rounding of the nearest are measured in the scene.
///
/// Each direction of a pair is searched on its own, so a branch writes nothing but its own results.
namespace zeb::mesh::contact {

/// A leaf with vertices in contact.
struct NearLeaf
{
    std::uint32_t leaf;
    Lanes seats;
    /// Not below the distance of the search for the other seats.
    std::array<double, Tree::LeafSize> distances;
};

struct Front
{
    static constexpr std::size_t Capacity = 32;

    std::size_t size = 0;
    std::array<Node, Capacity> nodes; // no leaves
};

/// A part of a search that is worth a thread's while, or less.
struct Branch
{
    static constexpr std::uint32_t Level = 3;
    static constexpr std::size_t MostLeaves = 1 << 2 * Level;

    const Link* link;
    Node node;
    Front front;
};

/// Adds the branches of the seeker that may be in contact with the target, from the first leaf to the last.
void addBranches(const Link& link, std::vector<Branch>& branches);

using BranchLeaves = std::array<NearLeaf, Branch::MostLeaves>;

/// The leaves in contact, ascending, at the begin of the room.
Span<NearLeaf> search(const Branch& branch, BranchLeaves& room);

/// Whether one vertex of the seeker is in contact with the target.
bool isNear(const Link& link, std::uint32_t seat);

} // namespace zeb::mesh::contact
