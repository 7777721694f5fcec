#pragma once

#include "mesh/types.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace zeb::mesh {

struct PlyElement
{
    std::string name;
    std::uint64_t count;
};

struct PlyHeader
{
    int error;
    std::vector<PlyElement> elements; // all of them, in the order of the file
    int mask;                         // vcg::tri::io::Mask
};

/// Answers whether reading should go on. Called on the reading thread only.
using PlyProgress = std::function<bool(int percent, const char* text)>;

/// Reads the header and touches no data.
PlyHeader readPlyHeader(const char* path);

/// Replaces the elements of the mesh and keeps its components on or off. Returns 0, or a code for plyErrorText,
/// or -1 when `progress` answered false; then the mesh is empty. Box, adjacency and missing normals are left to
/// their own functions.
int readPly(scene::CMeshO& mesh, const char* path, int& mask, const PlyProgress& progress);

/// Writes the live elements as a binary file, which takes the place of an older one only when it is complete.
int writePly(const scene::CMeshO& mesh, const char* path);

const char* plyErrorText(int code);

} // namespace zeb::mesh
