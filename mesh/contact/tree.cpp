#include "mesh/contact/tree.h"

#include "mesh/contact/regions.h"
#include "mesh/internals.h"
#include "mesh/parallel.h"

namespace zeb::mesh::contact {
namespace {

constexpr std::uint32_t None = UINT32_MAX;

/// None for a vertex that takes no part.
std::optional<Point> positionOf(const scene::CVertexO& vertex, const Matrix* matrix)
{
    const Point p = matrix ? place(*matrix, vertex.P()) : vertex.P();
    if (vertex.isDeleted() || !isFinite(p))
        return std::nullopt;
    return p;
}

struct RoughVertex
{
    float at[3];
    std::uint32_t index;
};

int longestSide(const RoughVertex* first, const RoughVertex* last)
{
    Bounds bounds;
    for (const RoughVertex* vertex = first; vertex != last; ++vertex)
        bounds.add(Four{vertex->at[0], vertex->at[1], vertex->at[2], 0});
    const Four sides = bounds.high - bounds.low;
    return sides[0] >= sides[1] && sides[0] >= sides[2] ? 0 : sides[1] >= sides[2] ? 1 : 2;
}

/// Moves the vertices for which it holds to the front, with no branch to guess wrongly, and tells where they end.
template <class Condition>
RoughVertex* bringForward(RoughVertex* first, RoughVertex* last, const Condition& holds)
{
    for (RoughVertex* next = first; next != last; ++next) {
        const bool isTaken = holds(*next);
        std::swap(*first, *next);
        first += isTaken;
    }
    return first;
}

/// Afterwards no vertex before the border lies further along the axis than one after it. This is quickselect, at a
/// third of the time of the standard one, which takes over where bad luck or equal coordinates hold it up.
void splitAt(RoughVertex* first, RoughVertex* border, RoughVertex* last, int axis)
{
    for (int misses = 0; first != border && last - first > 2 && misses < 4;) {
        const std::size_t count = last - first;
        const float a = first[count / 4].at[axis], b = first[count / 2].at[axis], c = first[count * 3 / 4].at[axis];
        const float pivot = std::max(std::min(a, b), std::min(std::max(a, b), c));
        RoughVertex* const middle = bringForward(first, last, [&](const RoughVertex& v) { return v.at[axis] < pivot; });
        (middle <= border ? first : last) = middle;
        misses += std::size_t(last - first) >= count - count / 16;
    }
    if (first != border)
        std::nth_element(first, border, last, [&](const auto& a, const auto& b) { return a.at[axis] < b.at[axis]; });
}

/// The first part of each split is a power of two of full leaves: the half, except along the tree's last branch.
void sortIntoLeaves(RoughVertex* first, RoughVertex* last)
{
    const std::size_t count = last - first;
    if (count <= Tree::LeafSize)
        return;
    std::size_t firstPart = Tree::LeafSize;
    while (2 * firstPart < count)
        firstPart *= 2;
    RoughVertex* const borders[] = {first, first + firstPart, last};
    splitAt(first, borders[1], last, longestSide(first, last));
    const auto sortPart = [&](std::size_t part) { sortIntoLeaves(borders[part], borders[part + 1]); };
    if (count > parallel::BlockSize)
        return parallel::run(2, sortPart);
    sortPart(0);
    sortPart(1);
}

/// A counting sort of what forAll(add) gives to add(leaf, item), on any threads. Within a list there is no order.
template <class T, class ForAll>
LeafLists<T> listByLeaf(std::size_t leafCount, const ForAll& forAll)
{
    std::vector<std::atomic<std::uint32_t>> counts(leafCount + 1);
    forAll([&](std::uint32_t leaf, const T&) { ++counts[leaf]; });
    LeafLists<T> lists{{counts.begin(), counts.end()}};
    lists.items = memory::Scratch<T>(parallel::sumUp(lists.begins));
    forAll([&](std::uint32_t leaf, const T& item) { lists.items[lists.begins[leaf] + --counts[leaf]] = item; });
    return lists;
}

/// A face belongs to the leaf of its middle seat: if two corners share a leaf it is theirs, and the hub of a fan does
/// not get all its faces.
std::uint32_t leafOf(const Tree::Face& face)
{
    const auto [a, b, c] = face.seats;
    return std::max(std::min(a, b), std::min(std::max(a, b), c)) / Tree::LeafSize;
}

void listHosts(std::uint32_t leaf, Span<const Tree::Face> faces, Indices& hosts)
{
    // Nearly all repeats are dropped by a look at the last leaf with the same remainder.
    std::array<std::uint32_t, 16> recent;
    recent.fill(leaf);
    hosts.resize(3 * faces.size());
    auto end = hosts.begin();
    for (const Tree::Face& face : faces) {
        for (const std::uint32_t seat : face.seats) {
            const std::uint32_t host = *end = seat / Tree::LeafSize;
            end += (std::exchange(recent[host % recent.size()], host) != host) & (host != leaf);
        }
    }
    std::sort(hosts.begin(), end);
    hosts.erase(std::unique(hosts.begin(), end), hosts.end());
}

} // namespace

vcg::Box3<double> boxAround(const scene::CMeshO& mesh, const Matrix* matrix)
{
    return mesh::boxAround(mesh.vert.size(), [&](std::size_t i) { return positionOf(mesh.vert[i], matrix); });
}

Tree::Tree(const scene::CMeshO& mesh, const Matrix* matrix)
{
    const vcg::Box3<double> box = boxAround(mesh, matrix);
    if (box.isEmpty())
        return;
    // Halved first, so that nothing overflows.
    const Point half = box.max / 2.0 - box.min / 2.0;
    m_Centre = box.min / 2.0 + box.max / 2.0;
    if (const double longest = std::max({half[0], half[1], half[2]}); longest > 0)
        m_Unit = longest;

    seatVertices(mesh, matrix);
    shareOutFaces(mesh);
    parallel::run(2, [&](std::size_t task) { task == 0 ? fitBoxes() : linkLeaves(); });
}

void Tree::seatVertices(const scene::CMeshO& mesh, const Matrix* matrix)
{
    const auto& all = mesh.vert;
    m_Deleted = parallel::numbersWhere(all.size(), [&](std::size_t i) { return all[i].isDeleted(); });
    m_LiveCount = int(all.size() - m_Deleted.size());
    const parallel::Numbers taking =
        parallel::numbersWhere(all.size(), [&](std::size_t i) { return positionOf(all[i], matrix).has_value(); });
    m_VertexCount = std::uint32_t(taking.size());

    memory::Scratch<RoughVertex> vertices(m_VertexCount);
    parallel::forEach(m_VertexCount, [&](std::size_t i) {
        const Point rough = (*positionOf(all[taking[i]], matrix) - m_Centre) / m_Unit;
        vertices[i] = {{float(rough[0]), float(rough[1]), float(rough[2])}, taking[i]};
    });
    sortIntoLeaves(vertices.begin(), vertices.end());

    m_Leaves = memory::Scratch<Leaf>(parallel::blockCount(m_VertexCount, LeafSize));
    m_Positions = memory::Scratch<Point>(leafCount() * LeafSize);
    m_Indices = parallel::Numbers(m_Positions.size());
    parallel::forEach(m_Positions.size(), [&](std::size_t seat) {
        const RoughVertex& vertex = vertices[std::min(seat, vertices.size() - 1)];
        FourPoints& points = m_Leaves[seat / LeafSize][seat % LeafSize / 4];
        points.x[seat % 4] = vertex.at[0];
        points.y[seat % 4] = vertex.at[1];
        points.z[seat % 4] = vertex.at[2];
        m_Positions[seat] = *positionOf(all[vertex.index], matrix);
        m_Indices[seat] = vertex.index;
    });
}

void Tree::shareOutFaces(const scene::CMeshO& mesh)
{
    parallel::Numbers seatsPlusOne(mesh.vert.size()); // 0 for a vertex without a seat
    parallel::forEach(m_VertexCount, [&](std::size_t seat) { seatsPlusOne[m_Indices[seat]] = seat + 1; });

    m_Areas = memory::Scratch<double>(mesh.face.size());
    memory::Scratch<Face> faces(mesh.face.size());
    parallel::forEach(faces.size(), [&](std::size_t i) {
        faces[i].index = None;
        const auto corners = vertexNumbers(mesh, mesh.face[i]);
        if (!corners)
            return;
        const auto [a, b, c] = *corners;
        if (!seatsPlusOne[a] || !seatsPlusOne[b] || !seatsPlusOne[c])
            return;
        faces[i] = {{seatsPlusOne[a] - 1, seatsPlusOne[b] - 1, seatsPlusOne[c] - 1}, std::uint32_t(i)};
        m_Areas[i] = areaOf(mesh.face[i]);
    });
    m_Faces = listByLeaf<Face>(leafCount(), [&](const auto& add) {
        parallel::forEach(faces.size(), [&](std::size_t i) {
            if (faces[i].index != None)
                add(leafOf(faces[i]), faces[i]);
        });
    });
}

void Tree::linkLeaves()
{
    const auto forLeaves = [&](const auto& body) {
        const auto inBlock = [&](std::size_t begin, std::size_t end, std::size_t) {
            Indices room;
            for (std::size_t leaf = begin; leaf < end; ++leaf)
                body(std::uint32_t(leaf), room);
        };
        parallel::forBlocks(leafCount(), inBlock, parallel::BlockSize / LeafSize);
    };
    m_Hosts = listByLeaf<std::uint32_t>(leafCount(), [&](const auto& add) {
        forLeaves([&](std::uint32_t leaf, Indices& hosts) {
            listHosts(leaf, faces(leaf), hosts);
            for (const std::uint32_t host : hosts)
                add(leaf, host);
        });
    });
    m_Guests = listByLeaf<std::uint32_t>(leafCount(), [&](const auto& add) {
        forLeaves([&](std::uint32_t leaf, Indices&) {
            for (const std::uint32_t host : hosts(leaf))
                add(host, leaf);
        });
    });
}

std::uint32_t Tree::rank(std::uint32_t seat) const
{
    const auto deletedBefore = std::lower_bound(m_Deleted.begin(), m_Deleted.end(), index(seat)) - m_Deleted.begin();
    return index(seat) - std::uint32_t(deletedBefore);
}

} // namespace zeb::mesh::contact
