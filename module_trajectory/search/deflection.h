#pragma once

#include "module_trajectory/search/contactprobe.h"

#include <optional>

namespace zeb::trajectory {

/// The turn, about the blocked position, that mirrors a step at the plane of the contact.
struct Deflection
{
    /// Where the turn takes the start of the step.
    Vector4 apply(const Vector4& from, const Vector4& blocked) const { return rotate(axis, blocked, from, angle); }

    zeb::math::Vector<float, 3> axis;
    double angle = 0;
};

/// In a turned scene, rounding may tilt a face by this much that is met head-on, or lies along the step. That must not
/// send a model off in a direction that is mere noise.
constexpr double AngleNoise = 1e-8;

/// In radians; -1 when a length is 0.
double getAngleBetween(const Vector4& a, const Vector4& b);

/// The normals of the faces that block the mover at the probe's placement; those of subordinated faces only when there
/// are no others. Empty when nothing blocks it.
std::vector<Vector4> findBlockingNormals(const ContactProbe& probe, const zeb::collision::FaceSet& subordinated);

/// At the mean of those normals that the settings allow. None when there is no such mean, or the step meets it head-on.
std::optional<Deflection> findDeflection(const std::vector<Vector4>& normals, const Vector4& direction,
                                         const TrajectorySettings& settings);

} // namespace zeb::trajectory
