#pragma once

#include "mesh/memory.h"
#include "mesh/quadric.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <tuple>

namespace zeb::mesh {

/// What simplification needs of a mesh, in arrays without gaps. Vertices that lie close together have close numbers.
struct Sketch
{
    struct Vertex
    {
        Quadric::Point place;
        Quadric distances; // to the planes of all faces that have become this vertex's; counts from its place
        std::uint32_t source;
    };

    struct Face
    {
        std::array<std::uint32_t, 3> corners;
        std::uint32_t source;

        /// By the first corner: faces that lie close together have close numbers too.
        bool operator<(const Face& o) const { return std::tie(corners[0], source) < std::tie(o.corners[0], o.source); }
        /// The collapse of an edge leaves its faces with two equal corners.
        bool isGone() const { return corners[0] == corners[1] || corners[1] == corners[2] || corners[2] == corners[0]; }
        bool has(std::uint32_t vertex) const
        {
            return corners[0] == vertex || corners[1] == vertex || corners[2] == vertex;
        }
    };

    memory::Scratch<Vertex> vertices;
    memory::Scratch<Face> faces;
};

/// Collapses edges, cheap ones first, until no more than `target` faces are left. Other threads may watch their number
/// fall in `faces`.
void collapseEdges(Sketch& sketch, std::size_t target, std::atomic<int>& faces);

} // namespace zeb::mesh
