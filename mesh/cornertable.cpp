#include "mesh/cornertable.h"

namespace zeb::mesh {
namespace {

using Triangles = memory::Scratch<CornerTable::Triangle>;

Triangles trianglesOf(const CMeshO& mesh)
{
    constexpr CornerTable::Triangle None = {CornerTable::NoVertex, CornerTable::NoVertex, CornerTable::NoVertex};
    Triangles faces(mesh.face.size());
    parallel::forEach(faces.size(),
                      [&](std::size_t i) { faces[i] = vertexNumbers(mesh, mesh.face[i]).value_or(None); });
    return faces;
}

/// Goes through all corners on all cores, so that those of one vertex come on one thread and in ascending order.
///
/// Each thread takes a range of the vertices and looks through the faces for them. In most meshes neighbouring faces
/// use neighbouring vertices, so it can pass over most stretches of faces unseen.
class CornerSearch
{
public:
    CornerSearch(std::size_t vertexCount, const Triangles& faces)
        : m_VertexCount(vertexCount)
        , m_Faces(faces)
        , m_Spans(parallel::blockCount(faces.size(), Stretch))
    {
        parallel::forBlocks(
            faces.size(),
            [&](std::size_t begin, std::size_t end, std::size_t stretch) { m_Spans[stretch] = spanOf(begin, end); },
            Stretch);
    }

    /// visit(vertex, corner)
    template <class Visit>
    void forEachCorner(const Visit& visit) const
    {
        const auto searchRange = [&](std::size_t begin, std::size_t end, std::size_t) {
            for (std::size_t stretch = 0; stretch < m_Spans.size(); ++stretch) {
                if (m_Spans[stretch].lowest < end && m_Spans[stretch].highest >= begin)
                    search(stretch, begin, end, visit);
            }
        };
        parallel::forBlocks(m_VertexCount, searchRange,
                            std::max(parallel::BlockSize, m_VertexCount / parallel::threadCount() + 1));
    }

private:
    static constexpr std::size_t Stretch = 1 << 11;

    /// The vertices that a stretch of faces uses.
    struct Span
    {
        std::uint32_t lowest = CornerTable::NoVertex, highest = 0;
    };

    Span spanOf(std::size_t begin, std::size_t end) const
    {
        Span span;
        for (std::size_t face = begin; face < end; ++face) {
            const auto [a, b, c] = m_Faces[face];
            if (a != CornerTable::NoVertex)
                span = {std::min({span.lowest, a, b, c}), std::max({span.highest, a, b, c})};
        }
        return span;
    }

    /// Collects first: where the faces are in no order, a branch for each corner would mostly be guessed wrongly.
    template <class Visit>
    void search(std::size_t stretch, std::size_t begin, std::size_t end, const Visit& visit) const
    {
        parallel::throwIfStopped();
        std::uint32_t found[3 * Stretch];
        std::size_t count = 0;
        for (std::size_t face = stretch * Stretch; face < std::min(m_Faces.size(), (stretch + 1) * Stretch); ++face) {
            for (int corner = 0; corner < 3; ++corner) {
                found[count] = cornerNumber(face, corner);
                count += m_Faces[face][corner] - begin < end - begin;
            }
        }
        for (std::size_t i = 0; i < count; ++i)
            visit(m_Faces[found[i] / 4][found[i] % 4], found[i]);
    }

    const std::size_t m_VertexCount;
    const Triangles& m_Faces;
    std::vector<Span> m_Spans;
};

} // namespace

CornerTable::CornerTable(const CMeshO& mesh)
    : CornerTable(mesh.vert.size(), trianglesOf(mesh))
{
}

/// A counting sort: count the corners of each vertex, add up the counts, then put every corner into the next place of
/// its vertex. That place is kept one entry further on: once a group is full, it is the begin of the group behind it.
CornerTable::CornerTable(std::size_t vertexCount, const Triangles& faces)
    : m_Begins(vertexCount + 1)
{
    const CornerSearch search(vertexCount, faces);
    std::uint32_t* const nextPlaces = m_Begins.begin() + 1;
    search.forEachCorner([&](std::uint32_t vertex, std::uint32_t) { ++nextPlaces[vertex]; });
    m_Corners = parallel::Numbers(parallel::sumUp(m_Begins));
    search.forEachCorner([&](std::uint32_t vertex, std::uint32_t corner) { m_Corners[nextPlaces[vertex]++] = corner; });
}

} // namespace zeb::mesh
