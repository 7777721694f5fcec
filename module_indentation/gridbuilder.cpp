/*
 * Chooses and assembles the grid for a requested type from the state of the scene. buildGrid()
 * packs the common arguments into an Order and finds a direction for the layered types: the normal
 * of a plane, of a fitted group or of a box side, or the line between two centers. buildLayers()
 * turns and shifts flat discs along it, while the ball types fill a sphere and may cut it at a
 * plane. Where a layered type finds no direction, a full sphere is built, so the type of the
 * result may differ from the one asked for.
 */
#include "module_indentation/gridbuilder.h"

#include "kernel/log/warn.h"
#include "mesh/geometry.h"
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using zeb::log::warn;
using zeb::math::Box4;
using zeb::math::Matrix4;
using zeb::scene::_GlobalScene;
using zeb::scene::SceneElement;
using zeb::scene::indentation::SceneIndentationPlane;
using zeb::scene::trajectory::SceneTrajectoryGroup;
using zeb::util::ZPointer;

namespace zeb::indentation {

namespace {

/// What all types are built from.
struct Order
{
    double combinedRadius;
    double distance;
    double offset;
    int parallel;
    bool symmetric;
    // Only referenced, so an Order must not outlive the call of buildGrid() that made it.
    const Grid::ShieldInfo& info;
};

Grid::Points buildRotations(const Grid::ShieldInfo& info)
{
    Grid::Points rotations;
    GridBuilder::buildRotations(rotations, info.radianPolarStepping, info.radianAzimuthalStepping, info.sphereDirection,
                                info.polarStart, info.polarEnd, info.azimuthalStart, info.azimuthalEnd);
    return rotations;
}

ZPointer<SceneIndentationPlane> findPlane(const QString& name)
{
    const ZPointer<SceneElement> element = _GlobalScene()->getSceneElement(name);
    // A null pointer stays null in the cast, so an unknown name and an element of another type end
    // in the same warning.
    const ZPointer<SceneIndentationPlane> plane = dynamic_cast<SceneIndentationPlane*>(element.get());
    if (!plane)
        warn("indentation plane name not found or type wrong");
    return plane;
}

// Balls

std::shared_ptr<Grid> buildBall(Grid::GridType type, const Order& order, Grid::Points positions, const QString& name)
{
    // Parallel and offset are stored as 0 whatever was ordered, since a ball uses neither.
    return std::make_shared<Grid>(type, std::move(positions), buildRotations(order.info), 0, order.symmetric,
                                  order.info, name, order.distance, order.combinedRadius, 0);
}

std::shared_ptr<Grid> buildFullSphere(const Order& order, const Matrix4& transform)
{
    Grid::Points positions;
    GridBuilder::buildSpherePositions(positions, order.combinedRadius, transform, order.distance);
    return buildBall(Grid::FullSphere, order, std::move(positions), QString());
}

/// Without a plane it is a whole ball.
std::shared_ptr<Grid> buildHalfSphere(const Order& order, const Matrix4& transform, const QString& planeName)
{
    Grid::Points positions;
    GridBuilder::buildSpherePositions(positions, order.combinedRadius, transform, order.distance);
    // Type and plane name are stored even if no plane is found and nothing is cut away.
    if (const auto element = findPlane(planeName)) {
        const Vector4 base = element->getPlaneBase(), normal = element->getPlaneNormal();
        // Rounding must not lift a position off the plane.
        const double least = 1e-6 * order.distance;
        // Positions on the plane itself go too: with a distance of 2, the product with the normal
        // has to exceed 0.000002 for one to stay. The negation also drops NaN.
        const auto isBelow = [&](const Vector4& position) { return !(normal.dot(position - base) > least); };
        positions.erase(std::remove_if(positions.begin(), positions.end(), isBelow), positions.end());
    }
    return buildBall(Grid::HalfSphere, order, std::move(positions), planeName);
}

// Layers

/// The angle between two vectors, from their scalar product and the product of their lengths. Stored grids rely on its
/// precision.
float getAngle(float product, double lengths)
{
    // Rounding may carry the quotient of parallel vectors beyond 1.
    return std::acos(std::clamp(product / lengths, -1.0, 1.0));
}

/// Brings +z onto the normal.
Matrix4 createTurnFromZ(const Vector4& normal)
{
    // Any axis across will do.
    if (normal[0] == 0 && normal[1] == 0 && normal[2] < 0)
        return Matrix4::createFromQuaternion(1, 0, 0, 0);
    // The axis is the cross product of +z and the normal, and the angle is negated because
    // createRotation() turns the other way. A normal of (1, 0, 0) gives the axis (0, 1, 0) and 90
    // degrees.
    return Matrix4::createRotation(Vector4(-normal[1], normal[0], 0, 0).normalized(),
                                   -getAngle(Vector4::clean(normal[2]), normal.length()));
}

/// Discs around the place of the transform, stacked along the normal.
std::shared_ptr<Grid> buildLayers(Grid::GridType type, const Order& order, const Vector4& normal,
                                  const Matrix4& transform, const QString& planeName = QString())
{
    // Negated so that a NaN length is caught as well as the zero vector that findGroupNormal()
    // returns without a plane.
    if (!(normal.length() > 0)) {
        warn(QString("\"%1\" finds no direction here, a full sphere takes its place").arg(Grid::getTypeName(type)));
        return buildFullSphere(order, transform);
    }
    Grid::Points positions = GridBuilder::buildLayerPositions(order.combinedRadius, order.distance, order.parallel);
    const Matrix4 rotation = createTurnFromZ(normal);
    // Only the place of the transform counts; its rotation is replaced by the turn. The 0 in w
    // leaves the 1 of each point untouched.
    const Vector4 base(transform(0, 3), transform(1, 3), transform(2, 3), 0);
    // With a normal of length 1, an offset of 3, a distance of 2 and 2 parallel layers, the discs
    // lie at 3, 5 and 7 along the normal.
    const Vector4 shift = normal * order.offset;
    for (Vector4& position : positions)
        position = rotation * position + base + shift;
    return std::make_shared<Grid>(type, std::move(positions), buildRotations(order.info), order.parallel,
                                  order.symmetric, order.info, planeName, order.distance, order.combinedRadius,
                                  order.offset);
}

/// Upright on the plane in which the members of a group lie best; 0 when there is none.
Vector4 findGroupNormal(const SceneTrajectoryGroup& group)
{
    std::vector<vcg::Point3<double>> centers;
    for (const auto& model : group.getModels()) {
        const Vector4 center = model->getCenter();
        centers.emplace_back(center[0], center[1], center[2]);
    }
    const auto plane = zeb::mesh::fitPlane(centers);
    return plane ? Vector4(plane->normal[0], plane->normal[1], plane->normal[2], 0) : Vector4();
}

/// A side of a bounding box in the scene. Those across y have normals that point inwards; stored grids rely on that.
struct Side
{
    Vector4 center;
    Vector4 normal;
};

std::array<Side, 6> getSides(const SceneElement& element)
{
    // Entry i of both tables belongs to side i, so they may only be reordered together. The order
    // also decides which of two equally near pairs findFacingSides() keeps.
    constexpr int CenterCorners[6][2] = {{0, 5}, {7, 0}, {7, 2}, {2, 5}, {4, 6}, {1, 3}};
    constexpr int NormalCorners[6][3] = {{7, 4, 2}, {6, 7, 1}, {3, 5, 6}, {2, 4, 5}, {5, 4, 7}, {1, 2, 3}};
    const Box4 box = element.getBoundingBox(true).transformed(element.getTransformMatrix() * element.getOrigin());
    std::array<Side, 6> sides;
    for (int i = 0; i < 6; ++i) {
        const auto& [a, b] = CenterCorners[i];
        const auto& [p, q, r] = NormalCorners[i];
        sides[i].center = (box.getVertex(a) + box.getVertex(b)) * 0.5;
        sides[i].normal = (box.getVertex(p) - box.getVertex(q)).cross(box.getVertex(r) - box.getVertex(q)).normalized();
    }
    return sides;
}

/// Their normals are opposite, by 10 degrees at most.
bool areFacing(const Side& a, const Side& b)
{
    return toDegrees(getAngle(a.normal.dot(b.normal), a.normal.length() * b.normal.length())) > 170;
}

/// The nearest two sides that face each other.
std::optional<std::pair<Side, Side>> findFacingSides(const SceneElement& staticElement,
                                                     const SceneElement& movingElement)
{
    std::optional<std::pair<Side, Side>> nearest;
    double shortest = std::numeric_limits<double>::max();
    const std::array<Side, 6> others = getSides(movingElement);
    for (const Side& side : getSides(staticElement))
        for (const Side& other : others) {
            const double distance = (side.center - other.center).length();
            // The cheap test comes first, so the arc cosine is computed only for pairs that would
            // be nearer. Distances run between the centers of sides, not across the gap.
            if (distance < shortest && areFacing(side, other)) {
                shortest = distance;
                // The static side is first and the moving one second; buildGrid() picks by that
                // order.
                nearest.emplace(side, other);
            }
        }
    return nearest;
}

} // namespace

// FullSphere, HalfSphere and IndentationPlane touch neither element. TrajectoryGroupPlane needs
// the static one and the remaining layered types need both, so those must not be null. A case that
// ends in break goes on to the full sphere at the given transform.
std::shared_ptr<Grid> GridBuilder::buildGrid(Grid::GridType type, double combinedRadius, double distance,
                                             const Matrix& transform, const ElementHandle& staticElement,
                                             const ElementHandle& movingElement, double offset,
                                             const Grid::ShieldInfo& info, bool symmetric, int parallel,
                                             const QString& planeName)
{
    // The lattice builders never see the offset, so NaN there would end up in each position.
    if (!std::isfinite(combinedRadius) || !std::isfinite(distance) || !std::isfinite(offset))
        throw zeb::Exception("the lengths of a grid have to be finite");
    const Order order{combinedRadius, distance, offset, parallel, symmetric, info};
    switch (type) {
    case Grid::HalfSphere:
        return buildHalfSphere(order, transform, planeName);
    case Grid::IndentationPlane:
        // These layers lie at the place of the plane element, not at the given transform.
        if (const auto plane = findPlane(planeName))
            return buildLayers(type, order, plane->getPlaneNormal(), plane->getTransformMatrix(), planeName);
        break;
    case Grid::TrajectoryGroupPlane:
        if (const auto* const group = dynamic_cast<const SceneTrajectoryGroup*>(staticElement.get()))
            return buildLayers(type, order, findGroupNormal(*group), transform);
        warn(QString("sceneElement %1 is no trajectorygroup").arg(staticElement->getName()));
        break;
    case Grid::CenterCenterCylinder:
        // Runs from the static to the moving center, so a positive offset moves the discs that
        // way.
        return buildLayers(type, order, (movingElement->getCenter() - staticElement->getCenter()).normalized(),
                           transform);
    case Grid::BoundingBoxStatic:
        if (const auto sides = findFacingSides(*staticElement, *movingElement))
            return buildLayers(type, order, sides->first.normal, transform);
        break;
    case Grid::BoundingBoxMobile:
        // Both outcomes use the place of the moving element, hence the separate return instead of
        // a break.
        if (const auto sides = findFacingSides(*staticElement, *movingElement))
            return buildLayers(type, order, sides->second.normal, movingElement->getTransformMatrix());
        return buildFullSphere(order, movingElement->getTransformMatrix());
    default:
        break;
    }
    return buildFullSphere(order, transform);
}

std::list<Grid::GridType> GridBuilder::getPossibleGridTypes(const ElementHandle& staticElement)
{
    std::list<Grid::GridType> types{Grid::FullSphere, Grid::CenterCenterCylinder, Grid::BoundingBoxStatic,
                                    Grid::BoundingBoxMobile};
    if (!staticElement)
        return types;
    // Both types take their normal from such a plane, so one has to exist in the scene.
    if (_GlobalScene()->getFirstSceneElementByType(SceneIndentationPlane::TypeName))
        types.insert(types.end(), {Grid::HalfSphere, Grid::IndentationPlane});
    // Two centers fix only a line, so a plane needs three members.
    if (const auto* const group = dynamic_cast<const SceneTrajectoryGroup*>(staticElement.get());
        group && group->getModels().size() > 2)
        types.push_back(Grid::TrajectoryGroupPlane);
    return types;
}

} // namespace zeb::indentation
