/*
 * Measures how a surface lies against a reference plane, as a slope and a direction in degrees.
 * The constructor copies the plane's normal and direction and derives a side vector from them.
 * Each numeric getAnglesFor() fetches a surface normal and a matrix that brings it into the scene,
 * and calculate() compares the result with those vectors. An unknown pose is a zero matrix, which
 * shrinks the normal to nothing and so ends as NaN.
 */
#include "module_diagram/util/angles.h"

#include "kernel/log/warn.h"
#include "module_collision/handler.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/util/geometry.h"
#include "module_fittingtools/scenefittingplane.h"

using zeb::collision::CollisionGroup;
using zeb::log::logError;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::scene::SceneElement;
using zeb::scene::diagram::SceneReferencePlane;
using zeb::scene::fittingtools::SceneFittingPlane;

namespace zeb::util::diagram {

namespace {

constexpr double DegreesPerRadian = 57.29577951308232;
/// A little more than a right angle, so that an upright surface keeps its 90°.
constexpr double Overhanging = 1.5708963267948965;

// Drops noise: 0.70710678 becomes 0.7071 and 0.00004 becomes 0. A nearly level surface thereby
// gets a projection of length zero instead of a random direction.
Vector4 toFourDecimals(const Vector4& vector)
{
    return truncated(vector, 10000);
}

/// In radians, with single precision; NaN when one has no length.
double getAngleBetween(const Vector4& a, const Vector4& b)
{
    // The product is rounded and the lengths are not, which may carry the quotient of parallel vectors beyond 1.
    return float(std::acos(std::clamp(roughDot(a, b) / (a.length() * b.length()), -1.0, 1.0)));
}

Angles::DIP_DIRECTION_STYLE readStyle()
{
    const int style = Angles::Style.read();
    if (style == Angles::STYLE_SIGNED || style == Angles::STYLE_FULL_CIRCLE)
        return Angles::DIP_DIRECTION_STYLE(style);
    logError("Invalid DIP-Direction style!");
    return Angles::STYLE_SIGNED;
}

} // namespace

Angles::Angles()
    : Angles(SceneReferencePlane::find().get())
{
}

Angles::Angles(const SceneReferencePlane* plane)
{
    if (!plane)
        return;
    m_ReferenceNormal = toFourDecimals(plane->getPlaneNormal());
    m_ReferenceDirection = toFourDecimals(plane->getDirection());
    // Normal (0, 0, 1) and direction (1, 0, 0) give the side (0, 1, 0), so counter-clockwise is
    // positive in getDipDirection().
    m_ReferenceSide = m_ReferenceNormal.cross(m_ReferenceDirection).normalized().normalized();
    m_DipDirectionStyle = readStyle();
    if (const auto carrier = plane->getCarrier())
        m_Carrier = carrier->getWeakHandle();
}

Matrix4 getPlaceIn(unsigned long step, const SceneElement& model, const SceneElement* carrier)
{
    const auto& contacts = *zeb::collision::Handler::getInstance();
    const auto findPlace = [&](const SceneElement& element) -> std::optional<Matrix4> {
        const auto groups = contacts.findCollisionGroups(&element);
        const auto pose = groups ? groups->getPoseTimeT(step) : nullptr;
        return pose ? std::optional(pose->getPlace()) : std::nullopt;
    };
    const std::optional<Matrix4> then = findPlace(model);
    if (!then || !carrier)
        return then.value_or(Matrix4());
    const Matrix4 carrierNow = getSurfacePlace(*carrier);
    // The product below would give the same, since the model's own pose cancels out; this spares
    // the inverse.
    if (carrier == &model)
        return carrierNow;
    const std::optional<Matrix4> carrierThen = findPlace(*carrier);
    // Undoes the carrier's old place and applies its present one: with the carrier at x = 10 then
    // and 0 now, a model at x = 12 then comes out at 2. A carrier without a pose in that step
    // counts as unmoved.
    return !carrierThen || *carrierThen == carrierNow ? *then : carrierNow * carrierThen->getInverse() * *then;
}

void Angles::getAnglesFor(double* dip, double* dipDirection, const CollisionGroup* group, const SceneElement* model,
                          unsigned long step, bool* upward) const
{
    // What lock() returns lives until the statement ends, so the carrier stays valid while
    // getPlaceIn() reads it.
    calculate(dip, dipDirection, group->getNormal(), group->isRightAligned(),
              getPlaceIn(step, *model, m_Carrier.lock().get()), upward);
}

void Angles::getAnglesFor(double* dip, double* dipDirection, const SceneFittingPlane* plane, bool* upward) const
{
    // One that has just been removed has no parent, and so no angles.
    const auto model = plane->getParentSceneElement();
    calculate(dip, dipDirection, plane->getPlaneNormal(), plane->isRightAligned(),
              model ? getSurfacePlace(*model) : Matrix4(), upward);
}

void Angles::getAnglesFor(QString* dip, QString* dipDirection, const CollisionGroup* group, const SceneElement* model,
                          unsigned long step) const
{
    double angles[2];
    getAnglesFor(&angles[0], &angles[1], group, model, step);
    *dip = toText(angles[0]);
    *dipDirection = toText(angles[1]);
}

void Angles::getAnglesFor(QString* dip, QString* dipDirection, const SceneFittingPlane* plane) const
{
    double angles[2];
    getAnglesFor(&angles[0], &angles[1], plane);
    *dip = toText(angles[0]);
    *dipDirection = toText(angles[1]);
}

QString Angles::toText(double angle)
{
    // The special cases are compared after rounding, as text: -0.04 and 359.96 both end as "0.0",
    // and -179.97 as "180.0".
    const QString text = QString::number(angle, 'f', 1);
    if (text == "-0.0" || text == "360.0")
        return "0.0";
    return text == "-180.0" ? "180.0" : text;
}

QString Angles::explainDip()
{
    return QObject::tr("How steeply the surface slopes against the reference plane, from 0\u00b0 to 90\u00b0. One that "
                       "faces away from the plane, as one of two touching surfaces does, shows 90\u00b0 less than its "
                       "angle: 10.0 for 100\u00b0. \"Inverted\" turns the surface, and then it shows 80.0.");
}

QString Angles::explainDipDirection()
{
    return QObject::tr("Which way the surface leans, counted from the direction of the reference plane. \"Inverted\" "
                       "turns the surface, and with it this direction by 180\u00b0.");
}

void Angles::calculate(double* dip, double* dipDirection, const Vector4& normal, bool rightAligned,
                       const Matrix4& transform, bool* upward) const
{
    const Vector4 inScene = transform * normal;
    const Vector4 turned = toFourDecimals(inScene);
    const Vector4 projection = toFourDecimals(withoutPartAlong(inScene, m_ReferenceNormal));

    // A right angle in single precision is 1.57079637, slightly more than M_PI_2, so comparing
    // with M_PI_2 itself would turn 90° into 0°. A slope of 100° gives 10°.
    const double slope = getAngleBetween(turned, m_ReferenceNormal);
    *dip = (slope > Overhanging ? slope - M_PI_2 : slope) * DegreesPerRadian;
    *dipDirection = getDipDirection(projection, rightAligned);
    // The line of fall of a surface that faces upward runs below the plane.
    if (upward)
        *upward = roughDot(m_ReferenceNormal, withoutPartAlong(projection, turned)) < 0;
}

double Angles::getDipDirection(const Vector4& projection, bool rightAligned) const
{
    // The arc cosine knows only 0° to 180°, so the side vector decides the half. A projection at
    // 270° counter-clockwise gives 90° here, becomes 270° by its negative side, and then -90°. NaN
    // passes through, as every comparison with it is false.
    double angle = getAngleBetween(projection, m_ReferenceDirection);
    // The projection of a gentle slope is so short that rounding would lose its side.
    if (std::round(roughDot(projection.normalized(), m_ReferenceSide) * 100) < 0)
        angle = 2 * M_PI - angle;
    if (angle > M_PI)
        angle -= 2 * M_PI;
    // Right alignment mirrors the angle: -90° becomes 90°. The full circle then lifts only
    // negative results, so an unmirrored -90° is 270°.
    const double degrees = (rightAligned ? -angle : angle) * DegreesPerRadian;
    return m_DipDirectionStyle == STYLE_FULL_CIRCLE && degrees < 0 ? degrees + 360 : degrees;
}

} // namespace zeb::util::diagram
