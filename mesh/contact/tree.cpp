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
    std::nth_element(first, borders[1], last, [axis = longestSide(first, last)](const auto& a, const auto& b) {
        return a.at[axis] < b.at[axis];
    });
    const auto sortPart = [&](std::size_t part) { sortIntoLeaves(borders[part], borders[part + 1]); };
    if (count > parallel::BlockSize)
        return parallel::run(2, sortPart);
    sortPart(0);
    sortPart(1);
}

/// A counting sort of what forAll(add) gives to add(leaf, item).
template <class T, class ForAll>
LeafLists<T> listByLeaf(std::size_t leafCount, const ForAll& forAll)
{
    LeafLists<T> lists;
    lists.begins.resize(leafCount + 1);
    std::uint32_t* const nextPlaces = lists.begins.data() + 1; // once a list is full, it is the begin of the next
    forAll([&](std::uint32_t leaf, const T&) { ++nextPlaces[leaf]; });
    lists.items = memory::Scratch<T>(parallel::sumUp(lists.begins));
    forAll([&](std::uint32_t leaf, const T& item) { lists.items[nextPlaces[leaf]++] = item; });
    return lists;
}

/// That of the middle seat: if two corners share a leaf it is theirs, and the hub of a fan does not get all its faces.
std::uint32_t leafOf(const Tree::Face& face)
{
    const auto [a, b, c] = face.seats;
    return std::max(std::min(a, b), std::min(std::max(a, b), c)) / Tree::LeafSize;
}

template <class... Arrays>
std::size_t bytesOf(const Arrays&... arrays)
{
    return ((arrays.size() * sizeof arrays[0]) + ...);
}

} // namespace

vcg::Box3<double> boxAround(const scene::CMeshO& mesh, const Matrix* matrix)
{
    const auto parts = parallel::collect(mesh.vert.size(), [&](std::size_t begin, std::size_t end) {
        vcg::Box3<double> part;
        for (std::size_t i = begin; i < end; ++i) {
            if (const std::optional<Point> position = positionOf(mesh.vert[i], matrix))
                part.add(*position);
        }
        return part;
    });
    vcg::Box3<double> box;
    for (const vcg::Box3<double>& part : parts) {
        if (part.isEmpty())
            continue;
        box.add(part.min);
        box.add(part.max);
    }
    return box;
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
        for (const Face& face : faces) {
            if (face.index != None)
                add(leafOf(face), face);
        }
    });
}

void Tree::linkLeaves()
{
    struct Visit
    {
        std::uint32_t guest, host;
    };
    std::vector<Visit> visits;
    Indices lastGuests(leafCount(), None);
    for (std::uint32_t leaf = 0; leaf < leafCount(); ++leaf) {
        lastGuests[leaf] = leaf;
        for (const Face& face : faces(leaf)) {
            for (const std::uint32_t seat : face.seats) {
                if (std::exchange(lastGuests[seat / LeafSize], leaf) != leaf)
                    visits.push_back({leaf, seat / LeafSize});
            }
        }
    }
    const auto listed = [&](std::uint32_t Visit::*key, std::uint32_t Visit::*item) {
        return listByLeaf<std::uint32_t>(leafCount(), [&](const auto& add) {
            for (const Visit& visit : visits)
                add(visit.*key, visit.*item);
        });
    };
    m_Hosts = listed(&Visit::guest, &Visit::host);
    m_Guests = listed(&Visit::host, &Visit::guest);
}

std::uint32_t Tree::rank(std::uint32_t seat) const
{
    const auto deletedBefore = std::lower_bound(m_Deleted.begin(), m_Deleted.end(), index(seat)) - m_Deleted.begin();
    return index(seat) - std::uint32_t(deletedBefore);
}

std::size_t Tree::bytes() const
{
    return bytesOf(m_Leaves, m_Positions, m_Indices, m_Deleted, m_Faces.begins, m_Faces.items, m_Hosts.begins,
                   m_Hosts.items, m_Guests.begins, m_Guests.items, m_Areas, m_VertexBoxes, m_FaceBoxes);
}

} // namespace zeb::mesh::contact
