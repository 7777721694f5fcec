// How scene elements are placed and picked.

#include "kernel/log/warn.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/fire.h"
#include "kernel/math/quaternion.h"
#include "module_scene/tree/sceneelement.h"
#include "module_scene/tree/sceneevents.h"

#include <cmath>

using zeb::log::warn;
using zeb::main::fire;
using zeb::math::Box4;
using zeb::math::Vector4;
using Quaternion = zeb::math::Quaternion<double>;

namespace zeb::scene {

namespace {

using Matrix = SceneElement::Matrix;

/// The sides of a box by its corners, two triangles each.
constexpr unsigned BoxTriangles[12][3] = {{0, 1, 2}, {2, 3, 0}, {7, 6, 5}, {5, 4, 7}, {0, 6, 7}, {7, 1, 0},
                                          {1, 7, 4}, {4, 2, 1}, {2, 4, 5}, {5, 3, 2}, {3, 5, 6}, {6, 0, 3}};

// Works on its own copy, so the caller's matrix stays as it is; all 16 entries go through
// Vector4::clean().
Matrix cleaned(Matrix matrix)
{
    for (unsigned i = 0; i < 16; ++i)
        matrix[i] = Vector4::clean(matrix[i]);
    return matrix;
}

Matrix translation(const Vector4& by)
{
    return Matrix::createTranslation(by[0], by[1], by[2]);
}

// The last column, with entry 15 as w. In an affine matrix w is 1, so the difference of two
// positions is a direction with w 0.
Vector4 position(const Matrix& matrix)
{
    return {matrix[12], matrix[13], matrix[14], matrix[15]};
}

Quaternion inverse(const Quaternion& q)
{
    // This is the squared length. Dividing the conjugate by it gives the inverse for quaternions
    // that are not of unit length too: (0, 0, 0, 2) has 4 here and gives w = 2 / 4 = 0.5, and 2 *
    // 0.5 = 1. A zero quaternion has no inverse and must not come here.
    const double norm = q.x() * q.x() + q.y() * q.y() + q.z() * q.z() + q.w() * q.w();
    const auto component = [norm](double value) { return Vector4::clean(value / norm); };
    return {component(-q.x()), component(-q.y()), component(-q.z()), component(q.w())};
}

/// A transform without its place: what turns, and may scale or mirror. Taken out first, the place costs no digits.
Matrix frameOf(const Matrix& transform)
{
    return translation(-position(transform)) * transform;
}

/// The parameter at which the ray meets the triangle, or a negative number.
double meetTriangle(const Vector4& start, const Vector4& direction, const Vector4* const corners[3])
{
    const Vector4 normal = (*corners[1] - *corners[0]).cross(*corners[2] - *corners[0]).normalized();
    const double approach = normal.dot(direction);
    // The ray runs parallel to the plane of the triangle, and the division below would have no
    // finite result.
    if (approach == 0)
        return -1;
    // Solves the plane equation for t, measured in lengths of direction. With the plane at z = 4,
    // a start at z = 10 and a direction of (0, 0, -10), t is (4 - 10) / -10 = 0.6. The negated
    // test that follows also turns away NaN.
    const double t = (normal.dot(*corners[0]) - normal.dot(start)) / approach;
    if (!(t >= 0))
        return -1;
    const Vector4 hit = start + direction * t;
    for (unsigned i = 0; i < 3; ++i) {
        const Vector4& from = *corners[i];
        const Vector4& to = *corners[(i + 1) % 3];
        // The hit must lie on the inner side of each edge. Because the normal comes from the same
        // corners, this holds for either winding, so a mirrored box works as well. A hit exactly
        // on an edge gives 0 and counts.
        if (!((to - from).cross(hit - from).dot(normal) >= 0))
            return -1;
    }
    return t;
}

bool mayChangeOrigin(const SceneElement& element)
{
    if (!element.isOriginChangeable())
        warn(QString("Origin of element %1 is not changeable!").arg(element.getName()));
    return element.isOriginChangeable();
}

} // namespace

Matrix SceneElement::getTransformMatrix() const
{
    return m_Placement.with([](const Placement& placement) { return placement.transform; });
}

Matrix SceneElement::getFutureTransformMatrix() const
{
    return m_Placement.with([](const Placement& placement) { return placement.future; });
}

Matrix SceneElement::getPastTransformMatrix() const
{
    return m_Placement.with([](const Placement& placement) { return placement.past; });
}

Matrix SceneElement::getOrigin() const
{
    return m_Placement.with([](const Placement& placement) { return placement.origin; });
}

// The scaling stands on the right, so it acts on the geometry before origin and transform do, and
// the position in the last column stays the same.
Matrix SceneElement::withScaling(const Matrix& placed) const
{
    return m_HasScalingFactor ? placed * Matrix::createScaling(m_ScalingFactor) : placed;
}

// Transform and origin are read in one with() call, so that both belong to the same placement.
Matrix SceneElement::getCompleteTransformMatrix() const
{
    return withScaling(m_Placement.with([](const Placement& now) { return now.transform * now.origin; }));
}

Matrix SceneElement::getFutureCompleteTransformMatrix() const
{
    return withScaling(m_Placement.with([](const Placement& now) { return now.future * now.origin; }));
}

Matrix SceneElement::modifyToCompleteTransformMatrix(const Matrix& transform) const
{
    return withScaling(transform * getOrigin());
}

Matrix SceneElement::modifyToTransformMatrix(const Matrix& complete) const
{
    if (!m_HasScalingFactor)
        return complete;
    // With complete = T * O * S, the inverses take off S first and then O, which leaves T. Their
    // order must mirror the one in modifyToCompleteTransformMatrix().
    return complete * Matrix::createScaling(m_ScalingFactor).getInverse() * getOrigin().getInverse();
}

// The place of the transform, about which changes turn the element. The origin is not included, so
// the geometry may lie elsewhere.
SceneElement::Vector SceneElement::getCenter() const
{
    return position(getTransformMatrix());
}

// Sets past, present and future alike, so no move is left pending, and asks no listener.
void SceneElement::placeAt(const Matrix& transform)
{
    m_Placement.with(
        [&](Placement& placement) { placement.past = placement.transform = placement.future = transform; });
}

void SceneElement::replaceTransform(const Matrix& transform)
{
    m_Placement.with([&](Placement& placement) { placement.transform = transform; });
}

void SceneElement::setFutureTransform(const Matrix& change)
{
    m_Placement.with([&](Placement& now) {
        // The change acts about the element's own place and along the axes of the scene. For an
        // element at (5, 0, 0), a quarter turn about z leaves it at (5, 0, 0), and a translation
        // by (1, 0, 0) takes it to (6, 0, 0).
        now.future = cleaned(translation(position(now.transform)) * (change * frameOf(now.transform)));
    });
}

void SceneElement::setFutureTransformMatrix(const Matrix& transform)
{
    m_Placement.with([&](Placement& placement) { placement.future = transform; });
}

void SceneElement::shiftMatrices()
{
    // std::exchange hands the old transform to past while the future moves in. The future itself
    // stays, so afterwards it equals the transform.
    m_Placement.with(
        [](Placement& placement) { placement.past = std::exchange(placement.transform, placement.future); });
}

void SceneElement::operator+=(const Matrix& change)
{
    // Comes before the event, so that listeners can look at the intended place through
    // getFutureTransformMatrix() before they decide.
    setFutureTransform(change);
    bool isAllowed = true;
    fire(events::SCENE_ELEMENT_TRANSFORM_STARTING, &isAllowed, this);
    // A refused move leaves the future different from the transform. UserMove::finish() recognises
    // the refusal by just that.
    if (!isAllowed)
        return;
    shiftMatrices();
    setChanged(CHANGED_TRANSFORM);
}

void SceneElement::setTransformMatrix(const Matrix& transform)
{
    if (!m_Transformable)
        warn(QString("Element %1 is not transformable").arg(getName()));
    m_Placement.with([&](Placement& placement) {
        placement.past = placement.transform;
        placement.transform = placement.future = transform;
    });
    setChanged(CHANGED_TRANSFORM);
}

// Takes the target position, not a distance: from a center at (2, 0, 0), translate(5, 0, 0) moves
// by 3.
void SceneElement::translate(double x, double y, double z)
{
    *this += translation(Vector(x, y, z, 1) - getCenter());
}

void SceneElement::rotate(const zeb::math::Vector3& axis, double angle)
{
    // A quaternion holds half the angle, in radians: a quarter turn about z becomes about (0, 0,
    // 0.707, 0.707). If the element already has this orientation, the product with the inverse is
    // the identity and nothing turns.
    const zeb::math::Vector3 part = axis.normalized() * std::sin(angle / 2);
    const Quaternion target(part[0], part[1], part[2], std::cos(angle / 2));
    *this += (inverse(Quaternion(getTransformMatrix())) * target).getMatrix();
}

void SceneElement::setOrigin(const Matrix& origin)
{
    if (!mayChangeOrigin(*this))
        return;
    m_Placement.with([&](Placement& placement) { placement.origin = origin; });
    setChanged(CHANGED_TRANSFORM);
}

void SceneElement::operator*=(const Matrix& change)
{
    m_Placement.with([&](Placement& now) {
        const Matrix frame = frameOf(now.transform);
        // Wrapping the change in the frame makes it act along the scene's axes while the transform
        // stays. If the frame is a quarter turn about z, a shift by (1, 0, 0) enters the origin as
        // (0, -1, 0), which the frame turns back into (1, 0, 0).
        now.origin = cleaned(frame.getInverse() * change * frame * now.origin);
    });
}

// Moves the pivot under resting geometry: the origin goes back by the shift and the transform goes
// forward by it. From a center at 0 to x = 2, the origin takes -2 and the transform +2, so their
// product stays the same.
void SceneElement::setOriginPosition(const Vector& newPosition)
{
    if (!mayChangeOrigin(*this))
        return;
    const Vector shift = newPosition - getCenter();
    if (shift.dot(shift) == 0)
        return;
    const Placement before = m_Placement.get();
    *this *= translation(-shift);
    *this += translation(shift);
    // A refused move must not leave the geometry beside its place.
    m_Placement.with([&](Placement& now) {
        if (now.transform == before.transform)
            now.origin = before.origin;
    });
}

// Puts the pivot where the complete matrix places the geometry's zero point. After an accepted
// move the origin has no translation left, apart from rounding.
void SceneElement::resetOriginPosition()
{
    setOriginPosition(position(getCompleteTransformMatrix()));
}

void SceneElement::rotateOrigin(Matrix& rotation, Matrix&)
{
    m_Placement.with([&](Placement& now) {
        now.origin = now.origin * now.transform * rotation * now.transform.getInverse() * now.origin.getInverse();
    });
    setChanged(CHANGED_TRANSFORM);
}

void SceneElement::setScalingFactor(double factor)
{
    const bool isNew = m_ScalingFactor.exchange(factor) != factor;
    if (m_HasScalingFactor)
        m_BoundingSphereDiameter = (m_BoundingBox.get().getSize() * factor).length();
    // Points on the element follow.
    if (isNew)
        informObservers(nullptr);
}

Box4 SceneElement::getBoundingBox(bool scaled) const
{
    const Box4 box = m_BoundingBox.get();
    return scaled && m_HasScalingFactor ? box.scaled(m_ScalingFactor) : box;
}

void SceneElement::transformStart(bool withUndo)
{
    // Fetched before the event, ahead of whatever listeners do to the element, but handed to undo
    // only after it.
    zeb::main::Memento* const memento = withUndo ? getMemento() : nullptr;
    fire(events::SCENE_ELEMENT_TRANSFORM_START, this, this);
    if (memento)
        zeb::main::UndoRedoManager::addMemento(memento);
}

void SceneElement::transformFinish(SceneElement* initiator)
{
    // The element that started the finish passes itself down as initiator; meeting it again ends
    // the recursion.
    if (initiator == this)
        return;
    SceneElement* const first = initiator ? initiator : this;
    for (const auto& child : getChilds())
        child->transformFinish(first);
    // Children report before their parent. For A with child B, B sends FINISH and FINISHED with A,
    // then A sends FINISH with null and FINISHED with A.
    fire(events::SCENE_ELEMENT_TRANSFORM_FINISH, initiator, this);
    transformFinished(first);
}

void SceneElement::transformFinished(SceneElement* initiator)
{
    // transformFinish() always passes an initiator and walks the tree itself, so no child is told
    // twice. A direct call with null reaches the direct children only.
    if (!initiator)
        for (const auto& child : getChilds())
            child->transformFinished(this);
    fire(events::SCENE_ELEMENT_TRANSFORM_FINISHED, initiator, this);
}

// Tests the bounding box, not the geometry, against the ray from p0 through p1. At p1 the
// parameter is 1, and hits beyond it count too. The value behind t is written only on a hit, and t
// may be null.
bool SceneElement::intersect(const Vector& p0, const Vector& p1, double* t)
{
    if (!m_Intersectable)
        return false;
    const Box4 box = getBoundingBox(true).transformed(getTransformMatrix() * getOrigin());
    const Vector direction = p1 - p0;
    for (const auto& triangle : BoxTriangles) {
        const Vector* const corners[3] = {&box.getVertex(triangle[0]), &box.getVertex(triangle[1]),
                                          &box.getVertex(triangle[2])};
        const double met = meetTriangle(p0, direction, corners);
        if (met < 0)
            continue;
        if (t)
            *t = met;
        return true;
    }
    return false;
}

} // namespace zeb::scene
