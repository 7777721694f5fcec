#pragma once

#include "mesh/internals.h"
#include "mesh/parallel.h"

#include <array>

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
class CornerTable
{
public:
    /// The numbers of a face's vertices; three times NoVertex for a face to be left out.
    using Triangle = std::array<std::uint32_t, 3>;
    static constexpr std::uint32_t NoVertex = UINT32_MAX;

    explicit CornerTable(const CMeshO& mesh);
    CornerTable(std::size_t vertexCount, const memory::Scratch<Triangle>& faces);

    /// visit(vertex, corners) for every vertex, also for those without corners. Each thread uses copies of `visit`, so
    /// it may keep data of its own from one call to the next.
    template <class Visit>
    void forEachVertex(const Visit& visit) const
    {
        parallel::forBlocks(m_Begins.size() - 1, [&](std::size_t begin, std::size_t end, std::size_t) {
            Visit visitHere(visit);
            for (std::size_t vertex = begin; vertex < end; ++vertex)
                visitHere(vertex, at(vertex));
        });
    }

    Corners at(std::size_t vertex) const
    {
        return {m_Corners.begin() + m_Begins[vertex], m_Corners.begin() + m_Begins[vertex + 1]};
    }

private:
    parallel::Numbers m_Begins; // one more than there are vertices
    parallel::Numbers m_Corners{0};
};

} // namespace zeb::mesh
