/*
 * Derives from the faces of a mesh which corners meet at a vertex, which faces meet at an edge and
 * which edges are borders. A CornerTable supplies the corners of each vertex; EdgesOfVertex turns
 * them into groups of uses, one group per edge. updateAdjacency() links corners into chains and
 * the uses of an edge into rings, while updateBorderFlags() marks edges that only one face uses.
 * Corners and edges travel as a single number, four times the face plus the index within it.
 */
#include "mesh/cornertable.h"
#include "mesh/operations.h"

namespace zeb::mesh {
namespace {

constexpr int Adjacency = CMeshO::VertexFace | CMeshO::FaceFace;

/// The edges between one vertex and those with higher numbers, grouped by the other end.
///
/// Every edge of the mesh belongs to one vertex only, the lower of its ends, so different vertices can be worked on at
/// the same time.
class EdgesOfVertex
{
public:
    /// visit(first, last) for each edge, with the faces at it as ascending numbers of corners.
    template <class Visit>
    void forEach(CMeshO& mesh, std::uint32_t vertex, const Corners& corners, const Visit& visit)
    {
        collect(mesh, vertex, corners);
        for (auto first = m_Uses.begin(); first != m_Uses.end();) {
            const auto last =
                std::find_if(first, m_Uses.end(), [&](const Use& use) { return use.otherEnd != first->otherEnd; });
            // The uses of one edge lie side by side after sorting, so a group ends where the other
            // end changes.
            visit(first, last);
            first = last;
        }
    }

    struct Use
    {
        std::uint32_t otherEnd;
        std::uint32_t edge;

        // Groups by the other end first; the edge number then fixes the order within a group,
        // whatever order the corners came in.
        bool operator<(const Use& o) const { return otherEnd != o.otherEnd ? otherEnd < o.otherEnd : edge < o.edge; }
    };

private:
    // Finds the two edges of each face that touch the vertex. Corner 22 is index 2 of face 5: edge
    // 2 leaves it towards corner 0, and edge 1 arrives from corner 1. An edge carries the index of
    // the corner it leaves.
    void collect(CMeshO& mesh, std::uint32_t vertex, const Corners& corners)
    {
        m_Uses.clear();
        for (const std::uint32_t corner : corners) {
            const std::uint32_t face = corner / 4;
            const int leaving = int(corner % 4);
            const int arriving = (leaving + 2) % 3;
            const std::uint32_t next = numberOf(mesh, face, (leaving + 1) % 3);
            const std::uint32_t previous = numberOf(mesh, face, arriving);
            // Equality is allowed here but not below: an edge from a vertex to itself is met both
            // as leaving and as arriving, and must be recorded once.
            if (next >= vertex)
                m_Uses.push_back({next, cornerNumber(face, leaving)});
            if (previous > vertex)
                m_Uses.push_back({previous, cornerNumber(face, arriving)});
        }
        std::sort(m_Uses.begin(), m_Uses.end());
    }

    // The distance from the start of the vertex array is the number, so faces must point into that
    // very array.
    static std::uint32_t numberOf(const CMeshO& mesh, std::uint32_t face, int corner)
    {
        return std::uint32_t(mesh.face[face].V(corner) - mesh.vert.begin());
    }

    // Kept as a member so that its memory serves one vertex after another.
    std::vector<Use> m_Uses;
};

/// Each corner leads to the one before it, and the vertex to the last.
void linkCorners(CMeshO& mesh, std::size_t vertex, const Corners& corners)
{
    // Starts out empty and so ends the chain: corners 4, 9 and 14 give 14 to 9 to 4, and the
    // vertex leads to 14.
    Corner previous;
    for (const std::uint32_t number : corners) {
        const Corner corner = cornerAt(mesh, number);
        Internals::setNextCorner(*corner.face, corner.index, previous);
        previous = corner;
    }
    Internals::setFirstCorner(mesh.vert[vertex], previous);
}

} // namespace

void updateAdjacency(CMeshO& mesh, int components)
{
    const bool aroundVertices = components & CMeshO::VertexFace;
    const bool acrossEdges = components & CMeshO::FaceFace;
    Internals::clearAdjacency(mesh, components);
    const CornerTable table(mesh);
    // The lambda owns its scratch buffer, so copies of it do not share one.
    table.forEachVertex([&, edges = EdgesOfVertex()](std::size_t vertex, const Corners& corners) mutable {
        if (aroundVertices)
            linkCorners(mesh, vertex, corners);
        if (!acrossEdges)
            return;
        edges.forEach(mesh, vertex, corners, [&](auto first, auto last) {
            // Starting with the last use closes the ring: uses A, B and C link C to A, A to B and
            // B to C. A single use becomes its own neighbour.
            Corner previous = cornerAt(mesh, (last - 1)->edge);
            for (auto use = first; use != last; ++use) {
                const Corner edge = cornerAt(mesh, use->edge);
                Internals::setNeighbour(*previous.face, previous.index, edge);
                previous = edge;
            }
        });
    });
    // Comes after the links are complete; the mask keeps out bits that were not computed here.
    mesh.enable(components & Adjacency);
}

void updateBorderFlags(CMeshO& mesh)
{
    // Three adjacent bits, one for each edge of a triangle.
    constexpr std::uint32_t BorderEdges = FaceFlag::BorderEdge0 * 7;
    // Clearing has to finish before marking starts: marking only adds flags and also reaches the
    // other end of an edge, so a later clear could erase a fresh mark.
    parallel::forEach(mesh.vert.size(), [&](std::size_t i) {
        if (!mesh.vert[i].isDeleted())
            mesh.vert[i].clearFlags(VertexFlag::Border);
    });
    parallel::forEach(mesh.face.size(), [&](std::size_t i) {
        if (!mesh.face[i].isDeleted())
            mesh.face[i].clearFlags(BorderEdges);
    });
    const CornerTable table(mesh);
    table.forEachVertex([&, edges = EdgesOfVertex()](std::size_t vertex, const Corners& corners) mutable {
        edges.forEach(mesh, vertex, corners, [&](auto first, auto last) {
            // Uses are in ascending order, so equal faces at both ends of the group mean one face
            // throughout. Edges 20 and 25 belong to faces 5 and 6 and are no border; 20 and 22
            // both belong to face 5 and are.
            if (first->edge / 4 != (last - 1)->edge / 4)
                return;
            mesh.vert[vertex].setFlags(VertexFlag::Border);
            mesh.vert[first->otherEnd].setFlags(VertexFlag::Border);
            // A face that uses the edge twice gets a mark for each use; edge 22 sets the third bit
            // of face 5.
            for (auto use = first; use != last; ++use)
                mesh.face[use->edge / 4].setFlags(FaceFlag::BorderEdge0 << use->edge % 4);
        });
    });
}

} // namespace zeb::mesh
