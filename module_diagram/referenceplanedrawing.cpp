/*
 * Turns the normals of surfaces into rays at a reference plane and draws them with the plane's
 * grid and axes. collectNormals() goes through the visible fitting planes and, if asked to, the
 * groups of the current step; addSurface() makes up to three rays of each normal, as the plane's
 * switches demand. Rays are in the axes of the scene, while grid and axes are drawn in the plane's
 * own frame, so drawNormals() has to change frames in between.
 */
#include "module_diagram/referenceplanedrawing.h"

#include "module_collision/elements/scenecollision.h"
#include "module_collision/handler.h"
#include "module_diagram/models/groupsource.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/util/angles.h"
#include "module_diagram/util/geometry.h"
#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/gl/glscopes.h"

using namespace zeb::collision;
using namespace zeb::util::diagram;
using zeb::math::Vector4;
using zeb::scene::fittingtools::SceneFittingPlane;

namespace zeb::scene::diagram {

namespace {

using Rays = std::vector<Ray>;

constexpr int GridExtent = 1000;
constexpr int GridStep = 10;
constexpr double AxisLength = 100;
constexpr double NormalLength = 50;

void drawGrid(const QColor& color)
{
    setDrawingColor(color);
    glBegin(GL_LINES);
    // Both ends are included: from -1000 to 1000 in steps of 10 there are 201 positions, each with
    // a line in either direction.
    for (int i = -GridExtent; i <= GridExtent; i += GridStep) {
        glVertex2i(i, -GridExtent);
        glVertex2i(i, GridExtent);
        glVertex2i(-GridExtent, i);
        glVertex2i(GridExtent, i);
    }
    glEnd();
}

void drawRay(const Vector4& end, const QColor& color)
{
    setDrawingColor(color);
    glBegin(GL_LINES);
    glVertex3d(0, 0, 0);
    glVertex3dv(end.data());
    glEnd();
}

/// The normal of a surface, its shadow on the plane, and that shadow brought back onto the surface: the line of fall.
void addSurface(Rays& rays, const SceneReferencePlane& plane, const Vector4& normal, const QColor& normalColor,
                const QColor& projectionColor)
{
    // Scaled to a fixed length, so the length of the given normal, which may be a sum, does not
    // matter. The shadow is not scaled again and shows the tilt: at 30 degrees from the plane's
    // normal it is about 25 long.
    const Vector4 ray = normal.normalized() * NormalLength;
    if (plane.isShowNormals())
        rays.push_back({ray, normalColor.lighter(120)});

    const Vector4 projection = truncated(withoutPartAlong(ray, plane.getPlaneNormal()), 99999.99999999999);
    // A surface parallel to the plane casts no shadow and has no line of fall. Without this return
    // a zero vector would be normalised below.
    if (projection == Vector4())
        return;
    if (plane.isShowProjectedNormals())
        rays.push_back({projection, projectionColor.darker(120)});
    // For a plane normal (0, 0, 1) and a surface normal (0.6, 0, 0.8), the ray is (30, 0, 40) and
    // its shadow (30, 0, 0). Without the part along the surface normal (19.2, 0, -14.4) is left,
    // which at length 50 is (40, 0, -30) and points down the slope.
    if (plane.isShowBackProjectedNormals())
        rays.push_back(
            {withoutPartAlong(projection, normal.normalized()).normalized() * NormalLength, projectionColor});
}

void addFittingPlanes(Rays& rays, const SceneReferencePlane& plane, zeb::util::ZPointer<SceneElement> top)
{
    // Climbs to the top of the tree, so that fitting planes of all models are found, not just
    // those below the reference plane's parent.
    while (const auto parent = top->getParentSceneElement())
        top = parent;
    for (const auto& element : top->findAllChildsOfType(SceneFittingPlane::TypeName, true)) {
        const auto& fitted = static_cast<const SceneFittingPlane&>(*element);
        // The parent is needed because its surface place turns the fitted normal into the axes of
        // the scene.
        if (const auto model = fitted.getParentSceneElement(); model && fitted.isVisible())
            addSurface(rays, plane, getSurfacePlace(*model) * fitted.getPlaneNormal(), fitted.getPlaneColor(),
                       fitted.getAreaColor());
    }
}

void addGroups(Rays& rays, const SceneReferencePlane& plane, const GroupList& groups, const zeb::math::Matrix4& place)
{
    for (const CollisionGroup* group : groups)
        addSurface(rays, plane, place * group->getNormal(), group->getColor(), group->getColor());
}

void addGroupsByColor(Rays& rays, const SceneReferencePlane& plane, const GroupList& groups,
                      const zeb::math::Matrix4& place)
{
    // Groups of one colour share one set of rays, along the sum of their normals. The place is
    // applied once, to the sum.
    std::map<QRgb, Vector4> sums;
    for (const CollisionGroup* group : groups)
        sums[group->getColor().rgba()] += group->getNormal();
    for (const auto& [color, sum] : sums)
        addSurface(rays, plane, place * sum, QColor(color), QColor(color));
}

void addCurrentStep(Rays& rays, const SceneReferencePlane& plane)
{
    const Handler& handler = *Handler::getInstance();
    const CollisionGroupsMap models = handler.getCollisionGroups();
    // Only tried, so that drawing does not wait for a deletion. Once gained, the lock is held to
    // the end of the function, while pointers to groups are in use.
    const std::shared_lock nothingIsDeleted(handler.getGuiDeleteLock(), std::try_to_lock);
    if (!nothingIsDeleted)
        return;
    const auto add = plane.isAutoGroupCollisiongroupsByColor() ? addGroupsByColor : addGroups;
    for (const auto& [model, groups] : models) {
        const auto display = model->findFirstChildOfType(collision::SceneCollision::TypeName, false);
        if (!display || !display->isVisible())
            continue;
        const unsigned long step = handler.getCurrentCollisionTimeT();
        const zeb::math::Matrix4 place = getPlaceIn(step, *model, plane.getCarrier().get());
        // A place equal to a default-made matrix leaves the model out. The LockedStep is a
        // temporary that lives until the call to add() returns, so the step stays locked while its
        // groups are read.
        if (place != zeb::math::Matrix4())
            add(rays, plane, zeb::diagram::model::LockedStep(groups, step).getGroups(), place);
    }
}

void drawNormals(const SceneReferencePlane& plane)
{
    // The inverse cancels the plane's frame, in which OpenGL stands. The move to the base comes
    // after it and thus counts in scene axes, as the rays do. A matrix that has no inverse leaves
    // the normals undrawn.
    const auto toSceneAxes = findInverse(plane.getTransformMatrix());
    if (!toSceneAxes)
        return;
    const MatrixScope matrix;
    multiplyModelView(*toSceneAxes);
    moveTo(plane.getPlaneBase());
    for (const Ray& ray : collectNormals(plane))
        drawRay(ray.end, ray.color);
}

} // namespace

Rays collectNormals(const SceneReferencePlane& plane)
{
    const auto parent = plane.getParentSceneElement();
    if (!parent || !(plane.isShowNormals() || plane.isShowProjectedNormals() || plane.isShowBackProjectedNormals()))
        return {};
    Rays rays;
    addFittingPlanes(rays, plane, parent);
    if (plane.isShowFromCollisiongroups())
        addCurrentStep(rays, plane);
    return rays;
}

void drawReferencePlane(const SceneReferencePlane& plane)
{
    const AttributeScope attributes;
    usePlainColors();
    if (plane.isShowGrid())
        drawGrid(plane.getPlaneColor());
    // Set after the grid, so it applies only to the axes and the normals.
    useLineWidth(2);
    if (plane.isShowNormalAndDirection()) {
        const QColor color = plane.getPlaneColor().lighter(120);
        drawRay({0, 0, AxisLength, 0}, color);
        drawRay({AxisLength, 0, 0, 0}, color);
    }
    drawNormals(plane);
}

} // namespace zeb::scene::diagram
