/*
 * Turns mouse ways into places of an element and tries them one after another, so that listeners
 * can refuse each. The order is begin(), takeHold(), any number of turns, shifts and pushes, then
 * end(); takeHold() may come again in between to count from a new place. The three gestures hand
 * follow() a function that puts the element where a given way leads, follow() and goTo() choose
 * the ways to try, and isFree() carries one out and records the result. m_Way is the last way that
 * was accepted.
 */
#include "module_scene/view/elementmover.h"

#include "kernel/main/event/fire.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/sceneevents.h"

#include <algorithm>
#include <cmath>

namespace zeb::scene {

namespace {

using Matrix = ElementMover::Matrix;
using Vector = SceneElement::Vector;

Matrix rotationOf(Matrix transform)
{
    for (int row = 0; row < 3; ++row)
        transform(row, 3) = 0;
    return transform;
}

Vector translationOf(const Matrix& matrix)
{
    return {matrix(0, 3), matrix(1, 3), matrix(2, 3), 0};
}

/// Whether no listener would refuse the place where the element stands.
bool mayStay(SceneElement& element)
{
    bool isAllowed = true;
    element.setFutureTransform(Matrix::createIdentity());
    zeb::main::fire(events::SCENE_ELEMENT_TRANSFORM_STARTING, &isAllowed, &element);
    return isAllowed;
}

} // namespace

// Drops the old grip, so takeHold() has to come before the next gesture.
void ElementMover::begin(const zeb::util::ZPointer<SceneElement>& element)
{
    m_Move.emplace(element);
    m_Element = element;
    m_Grip.reset();
}

void ElementMover::end()
{
    m_Element = {};
    // The member is emptied before finish() runs, so whatever that sets off already finds no move
    // under way. There must be one, as an empty optional can't be followed.
    std::exchange(m_Move, std::nullopt)->finish();
}

void ElementMover::takeHold(const Camera& camera, QSizeF view)
{
    m_Camera = camera;
    m_AtHold = m_Left = getPose(*m_Element);
    m_Way = {};
    const auto box = getPlacedBox(*m_Element);
    const Vector pivot = m_Element->getCenter();
    // The grip works in view axes, so the middle gets the whole view matrix, and the reach, being
    // a mere length, only the zoom.
    m_Grip.emplace(camera.getScaledTransform() * (box.isEmpty() ? pivot : box.getCenter()),
                   camera.getScale() * getReach(*m_Element, pivot), view);
}

void ElementMover::turn(QPointF way, bool aboutViewingAxis)
{
    const auto getTurn = [&](QPointF way) {
        zeb::math::Vector3 angles = m_Grip->getTurn(way, aboutViewingAxis);
        // X << i runs through X, Y and Z, that is 1, 2 and 4; a locked axis gets no angle.
        for (int i = 0; i < 3; ++i)
            if (!(m_FreeAxes & (X << i)))
                angles[i] = 0;
        return m_Camera.toScene(Camera::rotationBy(angles));
    };
    // Each step is a rotation, whatever matrix the element has: one that made up for rounding would let it grow.
    follow(way, [&](QPointF way) { *m_Element += getTurn(way) * getTurn(m_Way).getInverse(); });
}

void ElementMover::shift(QPointF way, bool pivotOnly)
{
    // The grip's lengths are zoomed; divided by the scale they are lengths of the scene.
    follow(way, [&](QPointF way) { moveBy(inMode(m_Grip->getShift(way) / m_Camera.getScale()), pivotOnly); });
}

void ElementMover::push(double way, bool pivotOnly)
{
    follow({0, way}, [&](QPointF way) {
        // View z points towards the viewer, hence the minus sign. Locked axes are not considered
        // here.
        moveBy(m_Camera.toScene(Vector(0, 0, -m_Grip->getPush(way.y()) / m_Camera.getScale(), 0)), pivotOnly);
    });
}

void ElementMover::follow(QPointF way, const Place& place)
{
    if (goTo(way, place))
        return;
    // From a place that is refused itself, it only has to get away.
    if (!mayStay(*m_Element))
        isFree(way, place);
    else if (!goTo({way.x(), m_Way.y()}, place))
        goTo({m_Way.x(), way.y()}, place);
}

/// No step is longer than what is seen of the element, or it might leap over an obstacle; and none that is refused ends
/// more than a pixel before one.
bool ElementMover::goTo(QPointF way, const Place& place)
{
    const QPointF start = m_Way;
    const double length = std::hypot(way.x() - start.x(), way.y() - start.y());
    const auto at = [&](double part) { return start + (way - start) * (part / length); };
    // When the mouse has not moved, the length is 0 and the loop is skipped, so at() never divides
    // by it.
    for (double free = 0, next = 0; free < length; free = next) {
        next = std::min(free + m_Grip->getStep(), length);
        if (isFree(at(next), place))
            continue;
        // Halves the gap between the last accepted and the first refused place: from 8 pixels it
        // takes three tries to get down to 1.
        while (next - free > 1) {
            const double middle = (free + next) / 2;
            (isFree(at(middle), place) ? free : next) = middle;
        }
        return false;
    }
    return true;
}

bool ElementMover::isFree(QPointF way, const Place& place)
{
    place(way);
    // Noted even after a refusal, so that isHolding() does not take the element's own step for
    // someone else's.
    m_Left = getPose(*m_Element);
    m_Move->noteChange();
    // What was refused remains a proposal.
    const bool isFree = m_Element->getFutureTransformMatrix() == m_Element->getTransformMatrix();
    if (isFree)
        m_Way = way;
    return isFree;
}

Matrix ElementMover::toLocal(const SceneElement& element, const Camera& camera, double x, double y, double z)
{
    // Into scene axes by the camera, then into the element's by its inverse matrix without
    // translation. The zoom is not taken off here.
    const Vector way = rotationOf(element.getTransformMatrix()).getInverse() * camera.toScene(Vector(x, y, z, 0));
    return Matrix::createTranslation(way[0], way[1], way[2]);
}

Vector ElementMover::inMode(const Vector& way) const
{
    const auto alongFreeAxes = [this](Vector way) {
        for (int i = 0; i < 3; ++i)
            if (!(m_FreeAxes & (X << i)))
                way[i] = 0;
        return way;
    };
    // The way comes in view axes. GLOBAL reads its numbers as scene axes unchanged, SCREEN drops
    // locked axes before converting, and LOCAL drops them in the element's frame. With only X
    // free, (3, 2, 0) becomes 3 along the scene's x in GLOBAL, and 3 to the right on the screen in
    // SCREEN.
    if (m_Mode == GLOBAL)
        return alongFreeAxes(way);
    if (m_Mode == SCREEN)
        return m_Camera.toScene(alongFreeAxes(way));
    const Matrix rotation = rotationOf(m_Element->getTransformMatrix());
    return rotation * alongFreeAxes(rotation.getInverse() * m_Camera.toScene(way));
}

void ElementMover::moveBy(const Vector& way, bool pivotOnly)
{
    // Counted from the place at the hold with the whole way, not from the last step, so rounding
    // does not add up and the mouse's return brings the element back.
    const Vector place = translationOf(m_AtHold.transform) + way;
    if (pivotOnly && m_Element->isOriginChangeable())
        m_Element->setOriginPosition(place[0], place[1], place[2]);
    else
        m_Element->translate(place);
}

} // namespace zeb::scene
