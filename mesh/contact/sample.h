#pragma once

#include <cstdint>

namespace zeb::mesh::contact {

/// An evenly spread part of a mesh's live vertices, roughly a percentage of them: of 1000 it holds 800 at 75 percent,
/// 667 at 50, 250 at 40 and 83 at 10.
///
/// It holds all for 1 percent or less, for 100 or more, and when it would otherwise be empty.
class Sample
{
public:
    Sample(int liveVertices, int percent);

    /// The rank of a vertex is the number of live vertices before it.
    bool contains(std::uint32_t rank) const { return (rank % m_Period == m_Period - 1) == m_IsSparse; }

private:
    // The last vertex of each period is the only one taken, or the only one left out.
    std::uint32_t m_Period = UINT32_MAX;
    bool m_IsSparse = false;
};

} // namespace zeb::mesh::contact
