#pragma once

#include "mesh/internals.h"
#include "mesh/parallel.h"

#include <algorithm>
#include <atomic>

namespace zeb::mesh {

/// A corner or an edge of a face as one number, which grows with the face and then with the index.
inline std::uint32_t cornerNumber(std::size_t face, int index)
{
    return std::uint32_t(face * 4 + index);
}

inline Corner cornerAt(CMeshO& mesh, std::uint32_t number)
{
    return {&mesh.face[number / 4], int(number % 4)};
}

/// The numbers of all corners at one vertex, ascending.
struct Corners
{
    const std::uint32_t* first;
    const std::uint32_t* last;

    const std::uint32_t* begin() const { return first; }
    const std::uint32_t* end() const { return last; }
};

/// The corners of all live faces, grouped by vertex.
///
/// A counting sort: count the corners of each vertex, add up the counts, then put every corner into the place that its
/// vertex has left. Threads fill the places of a vertex in any order, so each group is sorted before anybody sees it.
class CornerTable
{
public:
    explicit CornerTable(const CMeshO& mesh);

    /// visit(vertex, corners) for every vertex, also for those without corners. Each thread uses copies of `visit`, so
    /// it may keep data of its own from one call to the next.
    template <class Visit>
    void forEachVertex(const Visit& visit)
    {
        parallel::forBlocks(m_Begins.size() - 1, [&](std::size_t begin, std::size_t end, std::size_t) {
            Visit visitHere(visit);
            for (std::size_t vertex = begin; vertex < end; ++vertex) {
                std::uint32_t* const first = m_Corners.begin() + m_Begins[vertex];
                std::uint32_t* const last = m_Corners.begin() + m_Begins[vertex + 1];
                std::sort(first, last);
                visitHere(vertex, Corners{first, last});
            }
        });
    }

private:
    memory::Scratch<std::atomic<std::uint32_t>> m_Begins; // one more than there are vertices
    parallel::Numbers m_Corners;
};

} // namespace zeb::mesh
