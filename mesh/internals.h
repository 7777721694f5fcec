#pragma once

#include "mesh/parallel.h"
#include "mesh/types.h"

#include <array>
#include <optional>

namespace zeb::mesh {

using scene::CFaceO;
using scene::CMeshO;
using scene::Corner;
using scene::CVertexO;
using scene::FaceFlag;
using scene::VertexFlag;

constexpr std::size_t MaximalVertices = 2147483647;
constexpr std::size_t MaximalFaces = 500000000;

/// What only this library may do with meshes.
struct Internals
{
    friend class scene::CMeshO;

    static void setFirstCorner(CVertexO& vertex, Corner first)
    {
        vertex.m_FirstCorner = reinterpret_cast<std::uintptr_t>(first.face) | std::uintptr_t(first.index);
    }
    static void setNextCorner(CFaceO& face, int corner, Corner next) { face.m_NextCorners[corner] = link(face, next); }
    static void setNeighbour(CFaceO& face, int edge, Corner other) { face.m_Neighbours[edge] = link(face, other); }

    /// Removes all links of the given components; the components stay on.
    static void clearAdjacency(CMeshO& mesh, int components = CMeshO::VertexFace | CMeshO::FaceFace);

    /// Keeps only the elements with these ascending numbers, and gives back the surplus memory. References and
    /// adjacency are the caller's.
    static void keepVertices(CMeshO& mesh, const parallel::Numbers& kept);
    static void keepFaces(CMeshO& mesh, const parallel::Numbers& kept);

    /// Makes room for so many more elements, which then can be added without moving the others.
    static void reserveVertices(CMeshO& mesh, std::size_t count);
    static void reserveFaces(CMeshO& mesh, std::size_t count);

    /// After the vertices or faces have moved from an old address.
    static void redirectToVertices(CMeshO& mesh, const CVertexO* before);
    static void redirectToFaces(CMeshO& mesh, const CFaceO* before);

private:
    /// Calls change(array) for all optional data that is on, and last for the faces: when memory runs out on the way,
    /// they have not moved.
    template <class Change>
    static void forFaceData(CMeshO& mesh, const Change& change)
    {
        if (mesh.isEnabled(CMeshO::FaceColor))
            change(mesh.m_FaceColors);
        if (mesh.isEnabled(CMeshO::FaceMark))
            change(mesh.m_FaceMarks);
        if (mesh.isEnabled(CMeshO::WedgeCoords))
            change(mesh.m_WedgeCoords);
        change(mesh.face);
    }

    static std::int32_t link(const CFaceO& from, Corner to)
    {
        return to.face ? std::int32_t(to.face - &from) * 4 + to.index + 1 : 0;
    }
};

/// The smallest box around what positionAt(i) gives for every i below count, which is an optional point.
template <class PositionAt>
vcg::Box3<double> boxAround(std::size_t count, const PositionAt& positionAt)
{
    vcg::Box3<double> box;
    const auto boxOfBlock = [&](std::size_t begin, std::size_t end) {
        vcg::Box3<double> part;
        for (std::size_t i = begin; i < end; ++i) {
            if (const std::optional<vcg::Point3<double>> position = positionAt(i))
                part.add(*position);
        }
        return part;
    };
    for (const vcg::Box3<double>& part : parallel::collect(count, boxOfBlock)) {
        if (part.isEmpty())
            continue;
        box.add(part.min);
        box.add(part.max);
    }
    return box;
}

/// The smallest box around all live vertices.
vcg::Box3<double> boxOf(const CMeshO& mesh);

/// Adds the elements of the source with these numbers behind those of the target. A corner at a vertex that does not
/// come along is left for the caller to set.
void appendElements(CMeshO& target, const CMeshO& source, const parallel::Numbers& vertices,
                    const parallel::Numbers& faces);

/// The numbers of the face's vertices. None for a deleted face, nor for one with a corner that is no vertex of the
/// mesh: the library passes over both.
inline std::optional<std::array<std::uint32_t, 3>> vertexNumbers(const CMeshO& mesh, const CFaceO& face)
{
    if (face.isDeleted())
        return {};
    std::array<std::uint32_t, 3> numbers;
    for (int i = 0; i < 3; ++i) {
        if (!mesh.vert.contains(face.V(i)))
            return {};
        numbers[i] = std::uint32_t(face.V(i) - mesh.vert.begin());
    }
    return numbers;
}

/// False for a deleted face too.
inline bool hasLiveCorners(const CMeshO& mesh, const CFaceO& face)
{
    return vertexNumbers(mesh, face) && !face.V(0)->isDeleted() && !face.V(1)->isDeleted() && !face.V(2)->isDeleted();
}

inline parallel::Numbers liveVertices(const CMeshO& mesh)
{
    return parallel::numbersWhere(mesh.vert.size(), [&](std::size_t i) { return !mesh.vert[i].isDeleted(); });
}

inline parallel::Numbers facesWithLiveCorners(const CMeshO& mesh)
{
    return parallel::numbersWhere(mesh.face.size(), [&](std::size_t i) { return hasLiveCorners(mesh, mesh.face[i]); });
}

} // namespace zeb::mesh
