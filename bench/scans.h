#pragma once

#include "mesh/tests/placements.h"

/// The surfaces on which the search for contacts is measured.
namespace zeb::bench {

using mesh::shapes::Matrix;
using mesh::shapes::Point;
using mesh::shapes::Surface;

constexpr double ContactDistance = 1.5;

/// Shifts of the moving sheet.
inline const Point Full{0, 0, 0.5}, Patches{14.45, 0, 5.55}, NearMiss{0, 0, 2};

enum class Role { Mover, Obstacle };

/// A surface that is stored in a turned frame, as scans are, with the matrix that undoes that.
struct Scan
{
    Scan(Surface upright, Role role)
        : surface(std::move(upright))
    {
        const auto [axis, angle] =
            role == Role::Mover ? std::pair(Point(1, 2, 3), 0.7) : std::pair(Point(3, -1, 2), 1.1);
        surface.move(mesh::shapes::rotation(axis, angle));
        matrix = mesh::shapes::rotation(axis, -angle);
    }

    Surface surface;
    Matrix matrix;
};

/// Both roles sample the same rough surface, at different places.
inline Scan sheet(Role role)
{
    constexpr int Side = 700;
    mesh::shapes::Random random{unsigned(role)};
    const Point offset = role == Role::Mover ? Point(0.37, 0.41, 0) : Point();
    const auto at = [&](int column, int row) {
        const double x = column - Side / 2 + offset[0], y = row - Side / 2 + offset[1];
        const double z = 6 * std::sin(x / 17) * std::cos(y / 23) + 0.4 * std::sin(x / 2.3) * std::sin(y / 2.9);
        return Point(x, y, z + mesh::shapes::within(0.05, random));
    };
    return {Surface::grid(Side, at), role};
}

constexpr int ballCells(Role role)
{
    return role == Role::Mover ? 129 : 286;
}

constexpr double ballRadius(Role role)
{
    return 0.7 * ballCells(role);
}

/// A cube that is blown up to a bumpy ball.
inline Scan ball(Role role)
{
    const int cells = ballCells(role);
    const Point axes[] = {{2, 0, 0}, {0, 2, 0}, {0, 0, 2}}, corner = Point(1, 1, 1) * double(cells);
    mesh::shapes::Builder builder;
    for (int i = 0; i < 3; ++i) {
        builder.addGrid(-corner, axes[(i + 1) % 3], axes[i], cells);
        builder.addGrid(corner, -axes[i], -axes[(i + 1) % 3], cells);
    }
    const scene::CMeshO cube = builder.build();
    Surface surface{mesh::shapes::points(cube), mesh::shapes::triangles(cube)};
    for (Point& point : surface.points) {
        const Point u = normalized(point), p = u * ballRadius(role);
        const double hills = 0.05 * std::sin(7 * u[0]) * std::sin(6 * u[1] + 1) * std::sin(5 * u[2] + 2);
        const double bumps = 0.4 * std::sin(p[0] / 2.3) * std::sin(p[1] / 2.9) * std::sin(p[2] / 2.6);
        point = u * (ballRadius(role) * (1 + hills) + bumps);
    }
    return {std::move(surface), role};
}

} // namespace zeb::bench
