#pragma once

#include "module_trajectory/results/steptypes.h"

/// The module's entries in a project file.
namespace zeb::trajectory::entries {

constexpr char Infos[] = "trajectory/infos.xml";
/// Only old projects have these two.
constexpr char Points[] = "trajectory/points.bin";
constexpr char Advanced[] = "trajectory/advanced.bin";

/// Where a step keeps its coordinate i: files leave out the fourth value of every column.
constexpr unsigned indexOfCoordinate(unsigned i)
{
    return i / 3 * 4 + i % 3;
}

/// What the two blocks of the infos call their parts, by the kind of step.
template <class Step>
struct Block;

template <>
struct Block<zeb::math::Vector4>
{
    static constexpr char Tag[] = "simpletrajectory";
    static constexpr char Count[] = "points";
    static constexpr char StepTag[] = "point";
    /// Three for each column of the step.
    static constexpr const char* Coordinates[] = {"x", "y", "z"};
};

template <>
struct Block<ResultTriangle>
{
    static constexpr char Tag[] = "advancedtrajectory";
    static constexpr char Count[] = "triangles";
    static constexpr char StepTag[] = "triangle";
    static constexpr const char* Coordinates[] = {"x1", "y1", "z1", "x2", "y2", "z2", "x3", "y3", "z3"};
};

} // namespace zeb::trajectory::entries
