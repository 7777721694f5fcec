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
/// A counting sort: count the corners of each vertex, add up the counts, then put every corner into the next place of
/// its vertex. Threads fill the places of a vertex in any order, so each group is sorted before anybody sees it.
class CornerTable
{
public:
    explicit CornerTable(const CMeshO& mesh);

    /// For faces that are kept elsewhere: verticesOf(face) answers what vertexNumbers() does.
    template <class VerticesOf>
    CornerTable(std::size_t vertexCount, std::size_t faceCount, const VerticesOf& verticesOf)
        : m_Begins(vertexCount + 1)
        , m_Corners(findBegins(faceCount, verticesOf))
    {
        // Once a group is full, its next place is the begin of the group behind it.
        forEachCorner(faceCount, verticesOf, [&](std::uint32_t vertex, std::uint32_t corner) {
            m_Corners[m_Begins[vertex + 1].fetch_add(1, std::memory_order_relaxed)] = corner;
        });
    }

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

    /// In ascending order only after forEachVertex().
    Corners at(std::size_t vertex) const
    {
        return {m_Corners.begin() + m_Begins[vertex], m_Corners.begin() + m_Begins[vertex + 1]};
    }

private:
    template <class VerticesOf, class Visit>
    static void forEachCorner(std::size_t faceCount, const VerticesOf& verticesOf, const Visit& visit)
    {
        parallel::forEach(faceCount, [&](std::size_t face) {
            const auto vertices = verticesOf(face);
            for (int corner = 0; vertices && corner < 3; ++corner)
                visit((*vertices)[corner], cornerNumber(face, corner));
        });
    }

    /// Leaves the begin of each vertex's group one place too far on in m_Begins; returns the number of all corners.
    template <class VerticesOf>
    std::uint32_t findBegins(std::size_t faceCount, const VerticesOf& verticesOf)
    {
        forEachCorner(faceCount, verticesOf, [&](std::uint32_t vertex, std::uint32_t) {
            m_Begins[vertex + 1].fetch_add(1, std::memory_order_relaxed);
        });
        return addUpCounts();
    }

    std::uint32_t addUpCounts();

    memory::Scratch<std::atomic<std::uint32_t>> m_Begins; // one more than there are vertices
    parallel::Numbers m_Corners;
};

} // namespace zeb::mesh
