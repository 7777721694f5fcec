#pragma once

#include "mesh/contact/four.h"

#include <cmath>

namespace zeb::mesh::contact {

/// An oriented box in each lane.
struct Boxes
{
    FourPoints centre;
    FourPoints axes[3]; // of length 1, at right angles
    Four half[3];
    Lanes present;

    /// The box of one lane in all.
    Boxes lane(int i) const
    {
        return {centre.lane(i),
                {axes[0].lane(i), axes[1].lane(i), axes[2].lane(i)},
                {four(half[0][i]), four(half[1][i]), four(half[2][i])},
                present >> i & 1 ? 0xfu : 0};
    }

    Four size() const { return half[0] + half[1] + half[2]; }
};

/// Boxes that were carried into the frame of another tree. A stretch may have bent their right angles.
struct Probes
{
    FourPoints centre;
    FourPoints edges[3]; // of length 1 at most
    Four half[3];        // of each edge
    Four shadow[3];      // half the width of the whole probe, measured along each edge

    /// The probe of one lane in all.
    Probes lane(int i) const
    {
        return {centre.lane(i),
                {edges[0].lane(i), edges[1].lane(i), edges[2].lane(i)},
                {four(half[0][i]), four(half[1][i]), four(half[2][i])},
                {four(shadow[0][i]), four(shadow[1][i]), four(shadow[2][i])}};
    }

    Four size() const { return half[0] + half[1] + half[2]; }
};

inline Four squaredExcess(Four length)
{
    const Four excess = most(length, four(0));
    return excess * excess;
}

/// The squared distance from point to box, lane by lane.
inline Four squaredGap(const FourPoints& points, const Boxes& boxes)
{
    const FourPoints apart = points - boxes.centre;
    const auto along = [&](int i) { return squaredExcess(magnitude(dot(apart, boxes.axes[i])) - boxes.half[i]); };
    return along(0) + along(1) + along(2);
}

/// At most the squared distance from probe to box, lane by lane: what the axes of the one or an edge of the other show.
inline Four squaredGap(const Probes& probes, const Boxes& boxes)
{
    const FourPoints apart = probes.centre - boxes.centre;
    Four alongEdges[3], alongAxes = four(0);
    for (int j = 0; j < 3; ++j)
        alongEdges[j] = magnitude(dot(apart, probes.edges[j])) - probes.shadow[j];
    for (int i = 0; i < 3; ++i) {
        Four gap = magnitude(dot(apart, boxes.axes[i])) - boxes.half[i];
        for (int j = 0; j < 3; ++j) {
            const Four cosine = magnitude(dot(boxes.axes[i], probes.edges[j]));
            gap -= cosine * probes.half[j];
            alongEdges[j] -= cosine * boxes.half[i];
        }
        alongAxes += squaredExcess(gap);
    }
    return most(alongAxes, squaredExcess(most(most(alongEdges[0], alongEdges[1]), alongEdges[2])));
}

/// Coordinates along the axes of one box, in lanes 0 to 2.
struct BoxFrame
{
    FourPoints axes; // one in each lane
    Four shift;

    /// `point` has the same point in all lanes.
    Four operator()(const FourPoints& point) const { return dot(axes, point) + shift; }
};

/// Around points in a BoxFrame.
struct Bounds
{
    Four low = four(INFINITY), high = four(-INFINITY);

    void add(Four point) { add(Bounds{point, point}); }
    void add(const Bounds& other) { *this = {least(low, other.low), most(high, other.high)}; }
    bool isEmpty() const { return low[0] > high[0]; }
    bool meets(const Bounds& other) const { return notAbove(most(low, other.low), least(high, other.high)) == 0xf; }
};

} // namespace zeb::mesh::contact
