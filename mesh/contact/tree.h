#pragma once

#include "mesh/contact/boxes.h"
#include "mesh/contact/buffer.h"
#include "mesh/contact/placing.h"
#include "mesh/contact/span.h"
#include "mesh/memory.h"

#include <algorithm>
#include <array>

namespace zeb::mesh::contact {

/// Around the vertices that take part in the search: those that are live, and finite where the matrix, if any, puts
/// them.
vcg::Box3<double> boxAround(const scene::CMeshO& mesh, const Matrix* matrix = nullptr);

/// A list for each leaf.
template <class T>
struct LeafLists
{
    std::vector<std::uint32_t> begins; // one more than there are leaves
    memory::Scratch<T> items{0};

    /// The items of the leaves from `first` to before `last`.
    Span<const T> of(std::size_t first, std::size_t last) const
    {
        return {items.begin() + begins[first], items.begin() + begins[last]};
    }
    Span<const T> of(std::size_t leaf) const { return of(leaf, leaf + 1); }
};

/// Leaves are on level 0. The children of node n are the nodes 4 n … 4 n + 3 of the level below.
struct Node
{
    std::uint32_t level, number;

    Node child(int lane) const { return {level - 1, number * 4 + lane}; }
    Node parent() const { return {level + 1, number / 4}; }
    int lane() const { return number % 4; }
};

/// The vertices and faces of a mesh, sorted by where they lie, under oriented boxes.
///
/// The vertices are split again and again across their longest side, so that every leaf but the last is full and all
/// lie at the same depth; so a node needs no pointer. A vertex is known by its *seat* in this order. A face belongs to
/// the leaf of one of its corners. Each node has a box around its vertices and one around its faces, both lying flat on
/// the surface.
///
/// Boxes and *rough* positions are floats in the tree's own frame, in which the mesh reaches from -1 to 1. They may
/// only rule out, and only by more than their rounding; the exact positions decide.
class Tree
{
public:
    static constexpr std::uint32_t LeafSize = 16;
    using Leaf = std::array<FourPoints, LeafSize / 4>;

    struct Face
    {
        std::array<std::uint32_t, 3> seats;
        std::uint32_t index;
    };

    /// With a matrix, the tree is that of the placed mesh. Faces with a corner that takes no part are left out.
    explicit Tree(const scene::CMeshO& mesh, const Matrix* matrix = nullptr);

    bool isEmpty() const { return m_VertexCount == 0; }
    std::size_t leafCount() const { return m_Leaves.size(); }
    /// Never a leaf.
    Node root() const { return {std::uint32_t(m_LevelBegins.size() - 1), 0}; }

    /// The origin and the length 1 of the tree's frame.
    const Point& centre() const { return m_Centre; }
    double unit() const { return m_Unit; }

    /// The boxes of the node's children. The root's own box is found under its parent.
    const Boxes& vertexBoxes(Node node) const { return m_VertexBoxes[placeOfChildren(node)]; }
    const Boxes& faceBoxes(Node node) const { return m_FaceBoxes[placeOfChildren(node)]; }

    /// The free seats of the last leaf repeat its last vertex.
    const Leaf& leaf(std::uint32_t leaf) const { return m_Leaves[leaf]; }
    Lanes takenSeats(std::uint32_t leaf) const
    {
        return (1u << std::min(LeafSize, m_VertexCount - leaf * LeafSize)) - 1;
    }
    /// In all lanes.
    FourPoints rough(std::uint32_t seat) const { return m_Leaves[seat / LeafSize][seat % LeafSize / 4].lane(seat % 4); }
    const Point& position(std::uint32_t seat) const { return m_Positions[seat]; }
    std::uint32_t index(std::uint32_t seat) const { return m_Indices[seat]; }
    /// The number of live vertices before it in the mesh.
    std::uint32_t rank(std::uint32_t seat) const;
    int liveCount() const { return m_LiveCount; }

    Span<const Face> faces(std::uint32_t leaf) const { return m_Faces.of(leaf); }
    Bounds boundsOf(const Face& face, const BoxFrame& frame) const
    {
        const Four a = frame(rough(face.seats[0])), b = frame(rough(face.seats[1])), c = frame(rough(face.seats[2]));
        return {least(least(a, b), c), most(most(a, b), c)};
    }
    /// The other leaves in which the faces of this one have corners.
    Span<const std::uint32_t> hosts(std::uint32_t leaf) const { return m_Hosts.of(leaf); }
    /// The other leaves whose faces have corners in this one.
    Span<const std::uint32_t> guests(std::uint32_t leaf) const { return m_Guests.of(leaf); }
    /// By the index of the face, in the mesh's own units.
    const memory::Scratch<double>& areas() const { return m_Areas; }

    /// For the searches in this tree.
    Workshop& workshop() const { return *mp_Workshop; }

private:
    std::size_t placeOfChildren(Node node) const { return m_LevelBegins[node.level - 1] + node.number; }

    void seatVertices(const scene::CMeshO& mesh, const Matrix* matrix);
    void shareOutFaces(const scene::CMeshO& mesh);
    void linkLeaves();
    void fitBoxes();
    void fitBoxes(Node node, const std::array<Point, 3>& axes);

    std::uint32_t m_VertexCount = 0;
    int m_LiveCount = 0;
    Point m_Centre;
    double m_Unit = 1;
    memory::Scratch<Leaf> m_Leaves{0};
    memory::Scratch<Point> m_Positions{0};
    memory::Scratch<std::uint32_t> m_Indices{0}, m_Deleted{0};

    LeafLists<Face> m_Faces;
    LeafLists<std::uint32_t> m_Hosts, m_Guests;
    memory::Scratch<double> m_Areas{0};

    std::vector<std::size_t> m_LevelBegins;
    memory::Scratch<Boxes> m_VertexBoxes{0}, m_FaceBoxes{0};

    std::unique_ptr<Workshop> mp_Workshop = std::make_unique<Workshop>();
};

} // namespace zeb::mesh::contact
