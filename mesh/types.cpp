/*
 * Implements the arrays that hold a mesh's elements, and the mesh operations that grow, shrink,
 * move and clear them. Elements are moved as raw bytes, and no destructor runs for them. Faces
 * point to vertices, and vertices hold the address of a face, so growth goes in two steps:
 * Internals::reserve... makes room and corrects those addresses if the array moved, then growTo()
 * constructs the new elements in place. Optional face data lives in arrays parallel to the faces
 * and has to change size with them.
 */
#include "mesh/types.h"

#include "mesh/internals.h"
#include "mesh/memory.h"
#include "mesh/parallel.h"

#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

namespace zeb::scene {

namespace parallel = mesh::parallel;
using mesh::Internals;

// A vertex is 4 bytes of flags, 4 of colour, 48 of position and normal and two addresses. A face
// has 4 bytes of padding before its vertex pointers.
static_assert(sizeof(CVertexO) == 72 && sizeof(CFaceO) == 80, "Meshes have tens of millions of these");

namespace {

/// What an array of that size occupies. The unused byte at its end keeps the end addresses of two arrays apart.
template <class E>
std::size_t bytes(std::size_t size)
{
    // Two vertices take 2 * 72 + 1 = 145 bytes; an empty array takes none.
    return size ? size * sizeof(E) + 1 : 0;
}

/// An element's bytes, for the way from one place to another.
template <class E>
struct Bytes
{
    alignas(E) std::byte data[sizeof(E)];
};

} // namespace

template <class E>
ElementArray<E>::~ElementArray()
{
    mesh::memory::release(m_Begin, bytes<E>(m_Capacity));
}

template <class E>
void ElementArray<E>::swap(ElementArray& other) noexcept
{
    std::swap(m_Begin, other.m_Begin);
    std::swap(m_Size, other.m_Size);
    std::swap(m_Capacity, other.m_Capacity);
}

template <class E>
void ElementArray<E>::setCapacity(std::size_t capacity)
{
    // The old size must be the one the memory was requested with, so m_Capacity changes only after
    // this call.
    m_Begin = static_cast<E*>(mesh::memory::resized(m_Begin, bytes<E>(m_Capacity), bytes<E>(capacity)));
    m_Capacity = capacity;
}

/// Makes room for more elements, and for some to spare: a mesh may grow by one element at a time.
template <class E>
void ElementArray<E>::makeRoom(std::size_t more, std::size_t limit)
{
    // Subtracting cannot overflow as m_Size + more could. A negative count, converted to
    // std::size_t, is huge and is refused here as well.
    if (more > limit - m_Size)
        throw std::bad_alloc();
    // With 100 elements and no room left, one more raises the capacity to 150, and 80 more raise
    // it to 180. The spare part never goes beyond the limit.
    if (m_Size + more > m_Capacity)
        setCapacity(std::max(m_Size + more, std::min(limit, m_Size + m_Size / 2)));
}

template <class E>
void ElementArray<E>::clear()
{
    m_Size = 0;
    setCapacity(0);
}

template <class E>
void ElementArray<E>::growTo(std::size_t size)
{
    if (size > m_Capacity)
        setCapacity(size);
    // end() is read after setCapacity(), which may have moved the array. The size must not be
    // below m_Size, or the difference would wrap around.
    parallel::forEach(size - m_Size, [first = end()](std::size_t i) { new (first + i) E(); });
    m_Size = size;
}

/// Elements only move towards the beginning. So a stretch can be gathered on all cores, and put in its place when all
/// of it has been read.
template <class E>
void ElementArray<E>::keepOnly(const std::uint32_t* numbers, std::size_t count)
{
    constexpr std::size_t Stretch = 1 << 18;
    mesh::memory::Scratch<Bytes<E>> gathered(std::min(count, Stretch));
    // The numbers must ascend without repeats, so numbers[i] >= i and a finished stretch never
    // covers an element still to be read. When all are kept, nothing has to move.
    for (std::size_t begin = 0; begin < count && count < m_Size; begin += Stretch) {
        const std::size_t size = std::min(count - begin, Stretch);
        parallel::forEach(size,
                          [&](std::size_t i) { std::memcpy(&gathered[i], m_Begin + numbers[begin + i], sizeof(E)); });
        parallel::forEach(size, [&](std::size_t i) {
            std::memcpy(static_cast<void*>(m_Begin + begin + i), &gathered[i], sizeof(E));
        });
    }
    m_Size = count;
    // Gives memory back and may move the array. Addresses held elsewhere are not corrected here.
    setCapacity(count);
}

// The members are defined in this file only, so an array of another type needs its own line here.
template class ElementArray<CVertexO>;
template class ElementArray<CFaceO>;
template class ElementArray<vcg::Color4b>;
template class ElementArray<int>;
template class ElementArray<CMeshO::Wedges>;

CMeshO::CMeshO() = default;
CMeshO::~CMeshO() = default;

CMeshO::CMeshO(CMeshO&& other) noexcept
{
    swap(other);
}

CMeshO& CMeshO::operator=(CMeshO&& other) noexcept
{
    // The former content of this mesh ends up in `old` and is released with it. Assigning a mesh
    // to itself leaves it unchanged.
    CMeshO old(std::move(other));
    swap(old);
    return *this;
}

// Both move operations rely on this, so a new field of CMeshO has to be added here. Arrays trade
// their memory, which keeps all element addresses valid.
void CMeshO::swap(CMeshO& other) noexcept
{
    vert.swap(other.vert);
    face.swap(other.face);
    std::swap(vn, other.vn);
    std::swap(fn, other.fn);
    std::swap(bbox, other.bbox);
    std::swap(transform, other.transform);
    textures.swap(other.textures);
    normalMaps.swap(other.normalMaps);
    std::swap(selectedFaces, other.selectedFaces);
    std::swap(m_Components, other.m_Components);
    m_FaceColors.swap(other.m_FaceColors);
    m_FaceMarks.swap(other.m_FaceMarks);
    m_WedgeCoords.swap(other.m_WedgeCoords);
}

void CMeshO::resize(int vertices, int faces)
{
    // The counts restart at 0 because addVertices() and addFaces() add to them. Enabled components
    // stay enabled.
    vn = fn = 0;
    vert.clear();
    Internals::forFaceData(*this, [](auto& array) { array.clear(); });
    addVertices(vertices);
    addFaces(faces);
}

CVertexO* CMeshO::addVertices(int n)
{
    const std::size_t oldSize = vert.size();
    // Has to come before growTo(), which could move the array too but would leave the faces
    // pointing to the old place.
    Internals::reserveVertices(*this, std::size_t(n));
    vert.growTo(oldSize + n);
    vn += n;
    return vert.begin() + oldSize;
}

CFaceO* CMeshO::addFaces(int n)
{
    const std::size_t oldSize = face.size();
    Internals::reserveFaces(*this, std::size_t(n));
    Internals::forFaceData(*this, [&](auto& array) { array.growTo(oldSize + n); });
    fn += n;
    return face.begin() + oldSize;
}

void CMeshO::enable(int components)
{
    // Data that is already enabled stays as it is. VertexFace and FaceFace have no array; for them
    // only the bit is set here.
    const int missing = components & ~m_Components;
    if (missing & FaceColor)
        m_FaceColors.growTo(face.size());
    if (missing & FaceMark)
        m_FaceMarks.growTo(face.size());
    if (missing & WedgeCoords)
        m_WedgeCoords.growTo(face.size());
    m_Components |= components;
}

void CMeshO::disable(int components)
{
    const int present = components & m_Components;
    if (present & FaceColor)
        m_FaceColors.clear();
    if (present & FaceMark)
        m_FaceMarks.clear();
    if (present & WedgeCoords)
        m_WedgeCoords.clear();
    // Must run before the bits are cleared, since it skips links that are not enabled.
    Internals::clearAdjacency(*this, present);
    m_Components &= ~components;
}

} // namespace zeb::scene

namespace zeb::mesh {

void Internals::clearAdjacency(CMeshO& mesh, int components)
{
    const bool aroundVertices = components & CMeshO::VertexFace && mesh.isEnabled(CMeshO::VertexFace);
    const bool acrossEdges = components & CMeshO::FaceFace && mesh.isEnabled(CMeshO::FaceFace);
    if (aroundVertices)
        parallel::forEach(mesh.vert.size(), [&](std::size_t i) { mesh.vert[i].m_FirstCorner = 0; });
    if (!aroundVertices && !acrossEdges)
        return;
    parallel::forEach(mesh.face.size(), [&](std::size_t i) {
        for (int corner = 0; corner < 3; ++corner) {
            if (aroundVertices)
                mesh.face[i].m_NextCorners[corner] = 0;
            if (acrossEdges)
                mesh.face[i].m_Neighbours[corner] = 0;
        }
    });
}

void Internals::keepVertices(CMeshO& mesh, const parallel::Numbers& kept)
{
    mesh.vert.keepOnly(kept.begin(), kept.size());
}

void Internals::keepFaces(CMeshO& mesh, const parallel::Numbers& kept)
{
    forFaceData(mesh, [&](auto& array) { array.keepOnly(kept.begin(), kept.size()); });
}

void Internals::reserveVertices(CMeshO& mesh, std::size_t count)
{
    const CVertexO* const before = mesh.vert.begin();
    mesh.vert.makeRoom(count, MaximalVertices);
    // The first allocation also gets here, with a null address and size 0, and then changes no
    // pointer.
    if (mesh.vert.begin() != before)
        redirectToVertices(mesh, before);
}

void Internals::reserveFaces(CMeshO& mesh, std::size_t count)
{
    const CFaceO* const before = mesh.face.begin();
    forFaceData(mesh, [count](auto& array) { array.makeRoom(count, MaximalFaces); });
    // Links between faces are relative and survive the move; only the addresses kept in vertices
    // need correction.
    if (before && mesh.face.begin() != before)
        redirectToFaces(mesh, before);
}

void Internals::redirectToVertices(CMeshO& mesh, const CVertexO* before)
{
    const auto oldAddress = reinterpret_cast<std::uintptr_t>(before);
    const std::size_t size = mesh.vert.size() * sizeof(CVertexO);
    parallel::forEach(mesh.face.size(), [&](std::size_t i) {
        for (CVertexO*& vertex : mesh.face[i].m_Vertices) {
            // Addresses are compared as integers, as the old memory may be gone. A null pointer or
            // a vertex from elsewhere gives an offset outside the old array and is left alone;
            // offset 144 is vertex 2.
            const std::uintptr_t offset = reinterpret_cast<std::uintptr_t>(vertex) - oldAddress;
            if (offset < size)
                vertex = mesh.vert.begin() + offset / sizeof(CVertexO);
        }
    });
}

void Internals::redirectToFaces(CMeshO& mesh, const CFaceO* before)
{
    // Unsigned, so a move to a lower address wraps around and still adds up correctly. Faces are
    // aligned to at least 4 bytes, so the corner in the two low bits survives: 0x2051 becomes
    // 0x1051 when the array moves from 0x2000 to 0x1000.
    const std::uintptr_t distance =
        reinterpret_cast<std::uintptr_t>(mesh.face.begin()) - reinterpret_cast<std::uintptr_t>(before);
    parallel::forEach(mesh.vert.size(), [&](std::size_t i) {
        // 0 means that no face uses the vertex and must stay 0.
        if (mesh.vert[i].m_FirstCorner)
            mesh.vert[i].m_FirstCorner += distance;
    });
}

} // namespace zeb::mesh
