#pragma once

#include "kernel/log/warn.h"
#include "mesh/types.h"
#include "module_collision/octrees/octreebase.h"

namespace zeb::collision {

inline zeb::math::Vector4 toPoint(const vcg::Point3<double>& p)
{
    return {p[0], p[1], p[2], 1};
}

struct Sphere
{
    zeb::math::Vector4 center;
    double radius = 0;

    const zeb::math::Vector4& getCenter() const { return center; }

    /// Covers that octant of this sphere, from the centre of the octant of the inscribed cube.
    Sphere getOctant(int octant) const
    {
        const double offset = radius / (2 * std::sqrt(3.0));
        Sphere part{center, std::sqrt((radius - offset) * (radius - offset) + 2 * offset * offset)};
        for (int axis = 0; axis < 3; ++axis)
            part.center[axis] += octantSign(octant, axis) * offset;
        return part;
    }
    /// The radius stays.
    Sphere transformed(const zeb::math::Matrix4& matrix) const { return {matrix * center, radius}; }
    /// Touching counts, and a sphere that is not a number meets all.
    bool meets(const Sphere& other, double margin) const
    {
        return !((center - other.center).length() > radius + other.radius + margin);
    }
};

/// What the octrees of spheres over vertices and over faces share.
template <class Item>
class SphereOctree : public BasicOctree<Sphere, Item>
{
public:
    SphereOctree(unsigned int depth, const zeb::math::Vector4& center, double radius, bool isLazy)
        : BasicOctree<Sphere, Item>(depth, {center, radius}, isLazy)
    {
    }

    /// Spheres that are no further apart meet.
    void setDistance(double distance) { this->m_Margin = distance; }
    /// Whether the point is nearer to the root's centre than that.
    bool collisionDetected(const zeb::math::Vector4& point) const
    {
        return (point - this->m_Root.getCenter()).length() < this->m_Margin;
    }

    /// Keeps the leaves and takes out the levels above them, to a depth from 1 to the present one.
    void shrink(unsigned int depth)
    {
        if (depth < 1 || depth > this->m_Depth) {
            zeb::log::warn("shrink not possible");
            return;
        }
        this->m_Root.shrink(depth);
        this->m_Depth = depth;
    }

    /// An estimate of the bytes of a complete tree.
    static std::int64_t calculateMemory(int depth) { return depth < 1 ? 112 : 112 + 8 * calculateMemory(depth - 1); }
};

} // namespace zeb::collision
