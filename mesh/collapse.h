#pragma once

#include "mesh/memory.h"
#include "mesh/quadric.h"

#include <array>
#include <atomic>
#include <cstdint>

namespace zeb::mesh {

/// What simplification needs of a mesh, in arrays without gaps. Vertices that lie close together have close numbers.
struct Sketch
{
    enum class State : std::uint8_t { Untouched, Grown, Gone };

    struct Vertex
    {
        Quadric::Point place;
        Quadric distances; // to the planes of all faces that have become this vertex's; counts from its place
        std::uint32_t source;
        State state;
    };

    struct Face
    {
        std::array<std::uint32_t, 3> corners;
        std::uint32_t source;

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

/// What the thread that simplifies and the one that waits for it tell each other.
struct Progress
{
    struct Stopped
    {
    };

    std::atomic<int> faces;
    std::atomic<bool> isStopped{false};

    void check() const
    {
        if (isStopped.load(std::memory_order_relaxed))
            throw Stopped();
    }
};

/// Gives each vertex the sum of squared distances to the planes of its faces, and of its border edges.
void sumUpDistances(Sketch& sketch);

/// Collapses many cheap edges at once, but no more than the target allows. At least one, if there is an edge.
void collapseCheapEdges(Sketch& sketch, int target, Progress& progress);

} // namespace zeb::mesh
