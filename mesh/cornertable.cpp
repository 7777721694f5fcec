#include "mesh/cornertable.h"

namespace zeb::mesh {
namespace {

using Counters = memory::Scratch<std::atomic<std::uint32_t>>;

template <class Visit>
void forEachCorner(const CMeshO& mesh, const Visit& visit)
{
    parallel::forEach(mesh.face.size(), [&](std::size_t face) {
        const auto vertices = vertexNumbers(mesh, mesh.face[face]);
        for (int corner = 0; vertices && corner < 3; ++corner)
            visit((*vertices)[corner], cornerNumber(face, corner));
    });
}

/// Turns the counts into the places where the groups end; returns the sum.
std::uint32_t addUp(Counters& counts)
{
    std::uint32_t sum = 0;
    for (auto& count : counts) {
        sum += count.load(std::memory_order_relaxed);
        count.store(sum, std::memory_order_relaxed);
    }
    return sum;
}

std::uint32_t findEnds(const CMeshO& mesh, Counters& ends)
{
    forEachCorner(mesh,
                  [&](std::uint32_t vertex, std::uint32_t) { ends[vertex].fetch_add(1, std::memory_order_relaxed); });
    return addUp(ends);
}

} // namespace

CornerTable::CornerTable(const CMeshO& mesh)
    : m_Begins(mesh.vert.size() + 1)
    , m_Corners(findEnds(mesh, m_Begins))
{
    // Filled from its end, a group leaves its begin behind.
    forEachCorner(mesh, [&](std::uint32_t vertex, std::uint32_t corner) {
        m_Corners[m_Begins[vertex].fetch_sub(1, std::memory_order_relaxed) - 1] = corner;
    });
}

} // namespace zeb::mesh
