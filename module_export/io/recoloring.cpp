/*
 * Paints regions of a mesh so that their colours end sharply at the border, or cuts the mesh down
 * to those regions. For each region, recolor() marks the faces, finds the border vertices and
 * gives the region its own copies of them. The marks of earlier regions stay, and later steps rely
 * on them.
 */
#include "module_export/io/recoloring.h"

#include "mesh/operations.h"
#include "mesh/parallel.h"

using namespace zeb::scene;

namespace zeb::io::scene {

namespace {

/// Indices, ascending.
using Vertices = std::vector<std::uint32_t>;
/// For each face the number of its region, from 1 on; 0 while it is in none.
using Marks = std::vector<std::uint32_t>;

void fill(CMeshO& mesh, vcg::Color4b color)
{
    mesh.enable(CMeshO::FaceColor);
    zeb::mesh::parallel::forEach(mesh.face.size(), [&](std::size_t i) { mesh.faceColor(i) = color; });
    zeb::mesh::parallel::forEach(mesh.vert.size(), [&](std::size_t i) { mesh.vert[i].C() = color; });
}

// An edge is border when it is open, where the face is its own neighbour, or when the face across
// has another mark. Two triangles that share an edge have four border edges: eight entries, which
// sorting and removing duplicates bring down to four vertices. Each is thus doubled once per
// region.
Vertices findBorder(const CMeshO& mesh, const ColoredRegion& region, const Marks& marks)
{
    Vertices border;
    for (const std::uint32_t index : region.faces) {
        const CFaceO& face = mesh.face[index];
        for (int edge = 0; edge < 3; ++edge) {
            const CFaceO* const across = mesh.isEnabled(CMeshO::FaceFace) ? face.neighbour(edge).face : &face;
            if (across != &face && marks[mesh.face.indexOf(across)] == marks[index])
                continue;
            border.push_back(mesh.vert.indexOf(face.V(edge)));
            border.push_back(mesh.vert.indexOf(face.V((edge + 1) % 3)));
        }
    }
    std::sort(border.begin(), border.end());
    border.erase(std::unique(border.begin(), border.end()), border.end());
    return border;
}

/// Marked faces that do not touch the border pass their colour on to their corners.
void colorInnerVertices(CMeshO& mesh, const Marks& marks, const Vertices& border)
{
    // Sized anew for this call, since the earlier regions have appended vertices.
    std::vector<bool> isOnBorder(mesh.vert.size());
    for (const std::uint32_t vertex : border)
        isOnBorder[vertex] = true;
    for (std::size_t i = 0; i < marks.size(); ++i) {
        if (!marks[i])
            continue;
        CFaceO& face = mesh.face[i];
        const auto touches = [&](int corner) { return isOnBorder[mesh.vert.indexOf(face.V(corner))]; };
        if (touches(0) || touches(1) || touches(2))
            continue;
        for (int corner = 0; corner < 3; ++corner)
            face.V(corner)->C() = mesh.faceColor(i);
    }
}

/// The twin takes over the marked faces round the vertex, and the colour of the last of them.
void split(CMeshO& mesh, const Marks& marks, const CVertexO& vertex, CVertexO& twin)
{
    twin.P() = vertex.P();
    twin.N() = vertex.N();
    twin.C() = vertex.C();
    for (Corner corner = vertex.firstCorner(); corner.face; corner = corner.face->nextCorner(corner.index)) {
        const std::size_t face = mesh.face.indexOf(corner.face);
        if (!marks[face])
            continue;
        twin.C() = mesh.faceColor(face);
        // The vertex's list of faces is not rebuilt, so it still names faces whose corner went to
        // the twin of an earlier region; those keep that twin.
        if (corner.face->V(corner.index) == &vertex)
            corner.face->V(corner.index) = &twin;
    }
}

void doubleBorder(CMeshO& mesh, const Marks& marks, const Vertices& border)
{
    // All twins are added before a reference to any vertex is taken, because growing may move the
    // storage.
    CVertexO* twin = mesh.addVertices(int(border.size()));
    for (const std::uint32_t vertex : border)
        split(mesh, marks, mesh.vert[vertex], *twin++);
}

} // namespace

void recolor(CMeshO& mesh, vcg::Color4b base, const std::vector<ColoredRegion>& regions)
{
    fill(mesh, base);
    if (regions.empty())
        return;
    // split() walks the faces round a vertex by this adjacency.
    zeb::mesh::updateAdjacency(mesh, CMeshO::VertexFace);
    Marks marks(mesh.face.size());
    std::uint32_t number = 0;
    for (const ColoredRegion& region : regions) {
        ++number;
        // The whole region is marked before findBorder() runs, which would otherwise take edges
        // between its own faces for border.
        for (const std::uint32_t face : region.faces) {
            marks[face] = number;
            mesh.faceColor(face) = region.color;
        }
        const Vertices border = findBorder(mesh, region, marks);
        // Once is enough: this pass reaches the faces of the earlier regions too.
        if (number == regions.size())
            colorInnerVertices(mesh, marks, border);
        // Comes after the inner vertices are coloured: from here on the region's border corners
        // are twins, which the border list does not name.
        doubleBorder(mesh, marks, border);
    }
}

void keepOnly(CMeshO& mesh, const std::vector<ColoredRegion>& regions)
{
    std::vector<bool> isKept(mesh.face.size());
    for (const ColoredRegion& region : regions)
        for (const std::uint32_t face : region.faces)
            isKept[face] = true;
    // The flag is set and counted only once, so a face that was already deleted does not lower the
    // count again. Without regions the count reaches 0.
    for (std::size_t i = 0; i < isKept.size(); ++i)
        if (!isKept[i] && mesh.face[i].testAndSet(FaceFlag::Deleted))
            --mesh.fn;
    zeb::mesh::compactFaces(mesh);
}

} // namespace zeb::io::scene
