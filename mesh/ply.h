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

/// Takes the next bytes of a file; false when they cannot be written.
using PlyOutput = std::function<bool(const char* data, std::size_t size)>;

/// Writes the live elements as a binary file. False as soon as the output says so.
bool writePly(const scene::CMeshO& mesh, const PlyOutput& output);

const char* plyErrorText(int code);

} // namespace zeb::mesh
