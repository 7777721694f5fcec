/*
 * Hands writePly a callback that puts its blocks into a file; the final flush brings out errors of
 * buffered data.
 */
#pragma once

#include "mesh/ply.h"

#include <fstream>

namespace zeb::mesh {

inline bool writePlyFile(const scene::CMeshO& mesh, const std::string& path)
{
    std::ofstream file(path, std::ios::binary);
    const auto output = [&file](const char* data, std::size_t size) { return bool(file.write(data, size)); };
    return writePly(mesh, output) && file.flush();
}

} // namespace zeb::mesh
