/*
 * Works out how a blocked step is turned aside. The normals of the obstacle's crossing faces are
 * collected first, then reduced to one mean normal, and the step is mirrored at the plane
 * belonging to it. The result is only an axis and an angle; the caller applies them to a position.
 */
#include "module_trajectory/search/deflection.h"

namespace zeb::trajectory {

namespace {

/// The mean, of length 1; zero when no normal qualifies, or they cancel.
Vector4 findContactNormal(const std::vector<Vector4>& normals, const Vector4& direction,
                          const TrajectorySettings& settings)
{
    Vector4 sum, fallback;
    std::size_t count = 0;
    double smallestAngle = 2 * M_PI;
    for (const Vector4& normal : normals) {
        // The normal is reversed, so a step straight onto the face has the angle 0 and a grazing
        // one nearly a right angle.
        const double angle = getAngleBetween(-normal, direction);
        if (!settings.deflectAngleLimitation || angle < settings.deflectAngleAllowed) {
            sum += normal;
            ++count;
        } else if (settings.smallestPossible && angle < smallestAngle) {
            // Matters only if no normal keeps the limit: with 0.5 allowed and angles of 0.7 and
            // 0.9, the normal at 0.7 is used alone.
            smallestAngle = angle;
            fallback = normal;
        }
    }
    return (count > 0 ? sum / double(count) : fallback).normalized();
}

} // namespace

double getAngleBetween(const Vector4& a, const Vector4& b)
{
    return zeb::math::getAngle<double>({a[0], a[1], a[2]}, {b[0], b[1], b[2]});
}

std::vector<Vector4> findBlockingNormals(const ContactProbe& probe, const zeb::collision::FaceSet& subordinated)
{
    const zeb::collision::ModelFaceMap crossing = probe.findCrossingFaces();
    // Faces of moving models are passed over, since the mover is to be deflected by what stands
    // still.
    std::vector<Vector4> normals, ofSubordinated;
    for (const ElementHandle& model : probe.getModels())
        if (const auto found = crossing.find(model.get()); found != crossing.end() && !probe.isMoving(model))
            for (const zeb::scene::CFaceO* face : found->second)
                (subordinated.count(face) ? ofSubordinated : normals).push_back(probe.getNormal(model, *face));
    return normals.empty() ? ofSubordinated : normals;
}

std::optional<Deflection> findDeflection(const std::vector<Vector4>& normals, const Vector4& direction,
                                         const TrajectorySettings& settings)
{
    const Vector4 unit = direction.normalized();
    const Vector4 normal = findContactNormal(normals, unit, settings);
    const double angle = getAngleBetween(-normal, unit);
    // The arc cosine cannot tell head-on from nearly so: it gives 0 or 1.5e-8, as rounding has it.
    const Vector4 across = unit.cross(normal);
    // Written as a negation to catch the -1 of a zero normal as well. For two unit vectors the
    // length of the cross product is the sine of their angle.
    if (!(angle > 0) || across.length() < AngleNoise)
        return std::nullopt;
    const Vector4 axis = across.normalized();
    // Twice the angle leads from the way back to the mirrored way: a step that meets the face at
    // 45 degrees to its normal is turned by 90.
    return Deflection{{float(axis[0]), float(axis[1]), float(axis[2])}, 2 * angle};
}

} // namespace zeb::trajectory
