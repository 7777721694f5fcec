#include "mesh/internals.h"
#include "mesh/operations.h"

#include <atomic>
#include <cstring>

namespace zeb::mesh {
namespace {

using VertexMarks = memory::Scratch<std::atomic<bool>>;

/// Well mixed in its upper half; the same for −0 and 0.
std::uint64_t hashOf(const vcg::Point3<double>& place)
{
    std::uint64_t hash = 0;
    for (const double coordinate : place.v) {
        const double withoutSignOfZero = coordinate + 0.0;
        std::uint64_t bits;
        std::memcpy(&bits, &withoutSignOfZero, sizeof bits);
        hash = (hash ^ bits) * 0x9e3779b97f4a7c15;
        hash ^= hash >> 32;
    }
    return hash;
}

/// By more than the rounding of three decimals. A vertex without a normal differs from none.
bool areNormalsApart(const CVertexO& a, const CVertexO& b)
{
    constexpr double Rounding = 0.002;
    const vcg::Point3<double> none;
    return a.N() != none && b.N() != none && length(normalized(a.N()) - normalized(b.N())) > Rounding;
}

/// Finds vertices at the same place: sorts all by a hash of their place, and compares the places of equal hashes.
/// Sorting takes its time for granted; a hash table could be slowed down by a file made for it.
///
/// Programs that shade flat write a vertex for each corner, with the normal of its face. Where such normals meet, none
/// is that of the surface, and the first vertex loses its own.
class Duplicates
{
public:
    explicit Duplicates(CMeshO& mesh)
        : m_Mesh(mesh)
        , m_First(mesh.vert.size())
    {
        const std::size_t size = mesh.vert.size();
        Entries entries(size); // hash, then number
        parallel::forEach(size, [&](std::size_t i) {
            m_First[i] = std::uint32_t(i);
            entries[i] = hashOf(mesh.vert[i].P()) >> 32 << 32 | i;
        });
        parallel::sort(entries);
        for (const int count : parallel::collect(
                 size, [&](std::size_t begin, std::size_t end) { return joinGroups(entries, begin, end); }))
            m_Count += count;
    }

    int count() const { return m_Count; }
    /// The lowest vertex at the place of this one.
    std::uint32_t first(std::uint32_t vertex) const { return m_First[vertex]; }

private:
    using Entries = memory::Scratch<std::uint64_t>;

    /// Joins the groups of equal hashes that begin in this part.
    int joinGroups(const Entries& entries, std::size_t begin, std::size_t end)
    {
        const auto continuesGroup = [&](std::size_t i) {
            return i > 0 && i < entries.size() && entries[i] >> 32 == entries[i - 1] >> 32;
        };
        while (begin < end && continuesGroup(begin))
            ++begin;
        std::vector<std::uint32_t> group;
        int count = 0;
        while (begin < end) {
            group.clear();
            do
                group.push_back(std::uint32_t(entries[begin++]));
            while (continuesGroup(begin));
            if (group.size() > 1)
                count += joinEquals(group);
        }
        return count;
    }

    int joinEquals(std::vector<std::uint32_t>& group)
    {
        const auto place = [&](std::uint32_t vertex) { return m_Mesh.vert[vertex].P(); };
        const auto equalsNone = [&](std::uint32_t vertex) {
            return m_Mesh.vert[vertex].isDeleted() || place(vertex) != place(vertex);
        };
        group.erase(std::remove_if(group.begin(), group.end(), equalsNone), group.end());
        std::sort(group.begin(), group.end(),
                  [&](std::uint32_t a, std::uint32_t b) { return place(a) == place(b) ? a < b : place(a) < place(b); });
        int count = 0;
        for (std::size_t i = 1; i < group.size(); ++i) {
            if (place(group[i]) != place(group[i - 1]))
                continue;
            const std::uint32_t first = m_First[group[i]] = m_First[group[i - 1]];
            if (areNormalsApart(m_Mesh.vert[first], m_Mesh.vert[group[i]]))
                m_Mesh.vert[first].N() = {};
            ++count;
        }
        return count;
    }

    CMeshO& m_Mesh;
    parallel::Numbers m_First;
    int m_Count = 0;
};

/// Lets the faces use the first of equal vertices, marks the vertices in use, and deletes faces that have lost a
/// corner. Returns the number of faces that stay.
int redirectFaces(CMeshO& mesh, const Duplicates& duplicates, VertexMarks& used)
{
    const auto redirect = [&](CFaceO& face) {
        const auto vertices = vertexNumbers(mesh, face);
        if (!vertices)
            return false;
        for (int i = 0; i < 3 && duplicates.count() > 0; ++i)
            face.V(i) = &mesh.vert[duplicates.first((*vertices)[i])];
        if (face.V(0) == face.V(1) || face.V(1) == face.V(2) || face.V(2) == face.V(0))
            return false;
        return !face.V(0)->isDeleted() && !face.V(1)->isDeleted() && !face.V(2)->isDeleted();
    };
    auto kept = parallel::collect(mesh.face.size(), [&](std::size_t begin, std::size_t end) {
        int count = 0;
        for (std::size_t i = begin; i < end; ++i) {
            CFaceO& face = mesh.face[i];
            if (!redirect(face)) {
                face.setFlags(FaceFlag::Deleted);
                continue;
            }
            ++count;
            for (int corner = 0; corner < 3; ++corner)
                used[face.V(corner) - mesh.vert.begin()].store(true, std::memory_order_relaxed);
        }
        return count;
    });
    return int(parallel::sumUp(kept));
}

void keepLiveFaces(CMeshO& mesh)
{
    Internals::keepFaces(
        mesh, parallel::numbersWhere(mesh.face.size(), [&](std::size_t i) { return !mesh.face[i].isDeleted(); }));
    mesh.fn = int(mesh.face.size());
}

void keepUsedVertices(CMeshO& mesh, const VertexMarks& used)
{
    const parallel::Numbers kept = parallel::numbersWhere(
        mesh.vert.size(), [&](std::size_t i) { return used[i].load(std::memory_order_relaxed); });
    if (kept.size() < mesh.vert.size()) {
        const parallel::Numbers newNumbers = parallel::placesIn(kept, mesh.vert.size());
        parallel::forEach(mesh.face.size(), [&](std::size_t i) {
            for (int corner = 0; corner < 3; ++corner) {
                CVertexO*& vertex = mesh.face[i].V(corner);
                vertex = &mesh.vert[newNumbers[vertex - mesh.vert.begin()]];
            }
        });
    }
    Internals::keepVertices(mesh, kept);
    mesh.vn = int(kept.size());
}

} // namespace

CleanResult clean(CMeshO& mesh)
{
    Internals::clearAdjacency(mesh);
    const int liveVertices = mesh.vn;
    const Duplicates duplicates(mesh);
    VertexMarks used(mesh.vert.size());
    mesh.fn = redirectFaces(mesh, duplicates, used);
    if (std::size_t(mesh.fn) < mesh.face.size())
        keepLiveFaces(mesh);
    keepUsedVertices(mesh, used);
    return {duplicates.count(), liveVertices - duplicates.count() - mesh.vn};
}

void compactFaces(CMeshO& mesh)
{
    Internals::clearAdjacency(mesh);
    keepLiveFaces(mesh);
}

} // namespace zeb::mesh
