#pragma once

#include "mesh/types.h"

namespace zeb::mesh {

using scene::CMeshO;

struct CleanResult
{
    int duplicates, unreferenced;
};

/// Joins vertices at the same place, drops faces that lose a corner by that and vertices without a face,
/// and compacts the mesh. Of equal vertices the first stays, without a normal when theirs differ. Leaves the adjacency
/// empty.
CleanResult clean(CMeshO& mesh);

/// Drops deleted faces and keeps every vertex. Leaves the adjacency empty.
void compactFaces(CMeshO& mesh);

/// Always those of the faces; and those of all vertices, of vertices that have none, or of no vertex.
enum class Normals { All, Missing, FacesOnly };

/// Unit normals, or zero where there is no area. A vertex gets the sum of its faces' normals, weighted by area; on a
/// sheet with two sides, of those on one side.
void updateNormals(CMeshO& mesh, Normals which);

/// The smallest box around all live vertices.
void updateBox(CMeshO& mesh);

/// Switches on and builds CMeshO::VertexFace, CMeshO::FaceFace or both.
///
/// Walks round a vertex visit its corners from the last face to the first. The faces at an edge form a ring in
/// ascending order; the only face at a border edge is its own neighbour.
void updateAdjacency(CMeshO& mesh, int components);

/// Marks the edges that only one live face uses, at their faces and vertices. Needs no adjacency.
void updateBorderFlags(CMeshO& mesh);

/// Moves all vertices and turns the normals along, which keep their lengths.
void transform(CMeshO& mesh, const vcg::Matrix44<double>& matrix);

/// Adds the live elements of the source behind those of the target, whose adjacency is left empty.
void append(CMeshO& target, const CMeshO& source);

} // namespace zeb::mesh
