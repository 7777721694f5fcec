#pragma once

#include <xmmintrin.h>

#include <cstdint>

/// Floats four at a time, with the instructions that every x86-64 processor has.
namespace zeb::mesh::contact {

using Four = float __attribute__((vector_size(16)));
/// A set of lanes: bit i for lane i.
using Lanes = std::uint32_t;

inline Four four(float value)
{
    return _mm_set1_ps(value);
}

inline Four least(Four a, Four b)
{
    return _mm_min_ps(a, b);
}

inline Four most(Four a, Four b)
{
    return _mm_max_ps(a, b);
}

inline Four magnitude(Four a)
{
    return _mm_andnot_ps(four(-0.0f), a);
}

inline Four root(Four a)
{
    return _mm_sqrt_ps(a);
}

inline Lanes notAbove(Four a, Four b)
{
    return _mm_movemask_ps(_mm_cmple_ps(a, b));
}

inline float leastLane(Four a)
{
    const Four halves = least(a, _mm_movehl_ps(a, a));
    return least(halves, _mm_shuffle_ps(halves, halves, 1))[0];
}

inline float mostLane(Four a)
{
    return -leastLane(-a);
}

/// Takes the lowest lane out of a set that is not empty.
inline int takeLane(Lanes& lanes)
{
    const int lane = __builtin_ctz(lanes);
    lanes &= lanes - 1;
    return lane;
}

/// One point or direction in each lane.
struct FourPoints
{
    Four x, y, z;

    /// The point of one lane in all.
    FourPoints lane(int i) const { return {four(x[i]), four(y[i]), four(z[i])}; }
};

inline FourPoints operator-(const FourPoints& a, const FourPoints& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}

inline Four dot(const FourPoints& a, const FourPoints& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

inline Four squared(const FourPoints& a)
{
    return dot(a, a);
}

} // namespace zeb::mesh::contact
