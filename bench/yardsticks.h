#pragma once

#include "bench/scans.h"

#include <memory>

/// Well-known libraries at the work of the search for contacts. All matrices are rotations with a shift.
namespace zeb::bench {

/// A tree of nanoflann, in the frame of the surface.
class Nanoflann
{
public:
    explicit Nanoflann(const Surface& surface);
    ~Nanoflann();

    /// On all cores: finds each vertex's nearest partner within the distance, and tells how many have one.
    std::size_t countNear(const Matrix& matrix, const Nanoflann& other, const Matrix& otherMatrix, double distance);

private:
    struct Data;
    const std::unique_ptr<Data> mp_Data;
};

/// A tree of FCL.
class Fcl
{
public:
    explicit Fcl(const Surface& surface);
    ~Fcl();

    bool intersects(const Matrix& matrix, const Fcl& other, const Matrix& otherMatrix) const;

private:
    struct Data;
    const std::unique_ptr<Data> mp_Data;
};

} // namespace zeb::bench
