#include "mesh/cornertable.h"

namespace zeb::mesh {

CornerTable::CornerTable(const CMeshO& mesh)
    : CornerTable(mesh.vert.size(), mesh.face.size(),
                  [&](std::size_t face) { return vertexNumbers(mesh, mesh.face[face]); })
{
}

std::uint32_t CornerTable::addUpCounts()
{
    std::uint32_t sum = 0;
    for (auto& count : m_Begins) {
        const std::uint32_t size = count.load(std::memory_order_relaxed);
        count.store(sum, std::memory_order_relaxed);
        sum += size;
    }
    return sum;
}

} // namespace zeb::mesh
