/*
 * Finds the element that a ray through the view meets first, and words the command that selects
 * it. pick() lets meet() try each visible, intersectable element and keeps the smallest distance;
 * meet() first limits the ray to what the element's cuts leave, then looks for a hit on that part.
 * Distances are parts of the way from the near to the far end of the ray, so they compare across
 * elements. selectionCommand() takes the resulting Pick and gives an empty string when it does not
 * suit the kind of selection.
 */
#include "module_scene/view/picking.h"

#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_scene/elements/cuts.h"
#include "module_scene/model/scenevcgmodel.h"

#include <array>
#include <limits>
#include <optional>

namespace zeb::scene {

namespace {

vcg::Point3<double> pointOf(const Camera::Vector& vector)
{
    return {vector[0], vector[1], vector[2]};
}

/// The corners of a face, in scene coordinates.
std::array<Camera::Vector, 3> getCorners(const SceneVCGModel& model, const CFaceO& face)
{
    const SceneElement::Matrix place = model.getCompleteTransformMatrix();
    std::array<Camera::Vector, 3> corners;
    for (int i = 0; i < 3; ++i) {
        const vcg::Point3<double>& point = face.V(i)->P();
        corners[i] = place * Camera::Vector(point[0], point[1], point[2], 1);
    }
    return corners;
}

/// Whether one who looks along the way sees the inner side of the face.
bool showsInside(const SceneVCGModel& model, const CFaceO& face, const Camera::Vector& way)
{
    const auto [a, b, c] = getCorners(model, face);
    // The cross product is the outer normal when the corners run counterclockwise as seen from
    // outside; if it points along the way, the face is seen from behind.
    return (b - a).cross(c - a).dot(way) > 0;
}

/// The nearest corner that the cuts leave, or the place itself when they leave none.
Camera::Vector findCornerLeft(const SceneVCGModel& model, const CFaceO& face, const Camera::Vector& place,
                              const Cuts& cuts)
{
    Camera::Vector nearest = place;
    double shortest = std::numeric_limits<double>::max();
    for (const Camera::Vector& corner : getCorners(model, face))
        if (const double distance = (corner - place).length(); distance < shortest && cuts.leave(corner)) {
            nearest = corner;
            shortest = distance;
        }
    return nearest;
}

/// Completes the pick of an element, and tells how far along the ray it is seen; nothing when it is not.
std::optional<double> meet(const Camera::Ray& ray, Scene::SELECTIONCOMMANDTYPE wanted, Pick& met)
{
    const Cuts cuts(*met.element);
    const Cuts::Rest rest = cuts.getRest(ray.near, ray.far);
    // The cuts leave nothing of the ray, so the element can't be hit.
    if (rest.end < rest.begin)
        return std::nullopt;
    const Camera::Vector way = ray.far - ray.near;
    // Starts where the cuts let the ray in, so that a surface cut away before it can't be hit.
    // Distances found from here lack rest.begin until it is added below.
    const Camera::Vector from = ray.near + way * rest.begin;
    double distance = 0;
    if (met.element->getTypeName() == SceneVCGModel::TypeName) {
        auto& model = static_cast<SceneVCGModel&>(*met.element);
        const CFaceO* face = nullptr;
        const bool atVertex = wanted == Scene::SELECT_NEAREST_VERTEX;
        if (!model.intersect({pointOf(from), pointOf(from + way)}, &face, met.point, distance, atVertex))
            return std::nullopt;
        // The first face is seen from within, so the ray entered through the closed cut, and the
        // cut surface is what the user sees. The point lies there, and no face is noted since none
        // belongs to it.
        if (rest.isCapped && showsInside(model, *face, way)) {
            met.point = pointOf(from);
            return rest.begin;
        }
        // The nearest vertex may have been cut away although the place hit is still there. This
        // needs the distance as counted from the start of the shortened ray, so it has to come
        // before rest.begin is added.
        if (atVertex && !cuts.leave({met.point[0], met.point[1], met.point[2], 1}))
            met.point = pointOf(findCornerLeft(model, *face, from + way * distance, cuts));
        met.face = model.getMeshModel()->m_Mesh.face.indexOf(face);
    } else if (wanted != Scene::SELECT_ELEMENT || !met.element->intersect(from, from + way, &distance)) {
        return std::nullopt;
    }
    // Back to the whole ray: with a begin of 0.25, a hit at 0.5 from there lies at 0.75, and
    // counts only if the end is no nearer.
    distance += rest.begin;
    return distance <= rest.end ? std::optional(distance) : std::nullopt;
}

} // namespace

Pick pick(const Scene::List& elements, const Camera::Ray& ray, Scene::SELECTIONCOMMANDTYPE wanted)
{
    Pick nearest;
    double nearestDistance = std::numeric_limits<double>::max();
    for (const auto& element : elements) {
        if (!element->isIntersectable() || !element->isVisible())
            continue;
        // A fresh one for each element, so that what a failed try has filled in does not reach the
        // result.
        Pick met;
        met.element = element;
        const std::optional<double> distance = meet(ray, wanted, met);
        // At equal distances the element earlier in the list stays. When nothing is hit, the
        // result has no element.
        if (distance && *distance < nearestDistance) {
            nearest = met;
            nearestDistance = *distance;
        }
    }
    return nearest;
}

QString selectionCommand(const QString& command, Scene::SELECTIONCOMMANDTYPE wanted, const Pick& met)
{
    if (!met.element)
        return {};
    const QString name = zeb::util::quoteArgument(met.element->getName());
    // Both texts are put in with a single call, so a percent sign with a digit in a name is not
    // taken for a place to fill.
    if (wanted == Scene::SELECT_ELEMENT)
        return QString("%1([%2])").arg(command, name);

    // On a closed cut there is a point without a face. That serves for selecting a point, but not
    // a face or a vertex.
    const bool isOnFace = met.face != SelectedPoint::NoFace;
    if (!isOnFace && wanted != Scene::SELECT_POINT)
        return {};
    const QString face = QString::number(met.face);
    if (wanted == Scene::SELECT_FACE)
        return QString("%1(%2,%3)").arg(command, name, face);
    const auto coordinate = [&met](int axis) { return zeb::util::exactArgument(met.point[axis]); };
    const QString point = QString("%1,%2,%3").arg(coordinate(0), coordinate(1), coordinate(2));
    // On face 12 the point goes in brackets with the face after it, as in
    // command(name,[x,y,z],12); without a face the three coordinates stand alone.
    return isOnFace ? QString("%1(%2,[%3],%4)").arg(command, name, point, face)
                    : QString("%1(%2,%3)").arg(command, name, point);
}

} // namespace zeb::scene
