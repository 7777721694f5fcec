// How scene elements are placed, picked and put back.

#include "kernel/log/logger.h"
#include "kernel/main/eventmanager.h"
#include "kernel/main/undoredomanager.h"
#include "kernel/math/quaternion.h"
#include "module_scene/sceneelement.h"
#include "module_scene/sceneevents.h"

#include <cmath>

using zeb::log::Logger;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::math::Box4;
using zeb::math::Vector4;
using Quaternion = zeb::math::Quaternion<double>;

namespace zeb::scene {

namespace {

using Matrix = SceneElement::Matrix;

/// The sides of a box by its corners, two triangles each.
constexpr unsigned BoxTriangles[12][3] = {{0, 1, 2}, {2, 3, 0}, {7, 6, 5}, {5, 4, 7}, {0, 6, 7}, {7, 1, 0},
                                          {1, 7, 4}, {4, 2, 1}, {2, 4, 5}, {5, 3, 2}, {3, 5, 6}, {6, 0, 3}};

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

Vector4 position(const Matrix& matrix)
{
    // Elements 12 to 14 are the translation because the matrix is stored by columns, the layout
    // that draw() passes to OpenGL.
    return {matrix[12], matrix[13], matrix[14], matrix[15]};
}

Quaternion inverse(const Quaternion& q)
{
    // Dividing the conjugate by the squared length also inverts quaternions that are not of length
    // 1: (0, 0, 0, 2) has norm 4 and gives w = 2 / 4 = 0.5.
    const double norm = q.x() * q.x() + q.y() * q.y() + q.z() * q.z() + q.w() * q.w();
    const auto component = [norm](double value) { return Vector4::clean(value / norm); };
    return {component(-q.x()), component(-q.y()), component(-q.z()), component(q.w())};
}

/// The parameter at which the ray meets the triangle, or a negative number.
double meetTriangle(const Vector4& start, const Vector4& direction, const Vector4* const corners[3])
{
    const Vector4 normal = (*corners[1] - *corners[0]).cross(*corners[2] - *corners[0]).normalized();
    // Zero means that the ray runs parallel to the triangle's plane. It counts as a miss, which
    // also avoids the division by zero below.
    const double approach = normal.dot(direction);
    if (approach == 0)
        return -1;
    // From the plane equation: a start at z = 5 with direction (0, 0, -10) meets the plane z = 0
    // at t = -5 / -10 = 0.5. Values above 1 lie beyond the end of the direction vector and are
    // accepted.
    const double t = (normal.dot(*corners[0]) - normal.dot(start)) / approach;
    // Written as a negation so that NaN is rejected along with points behind the start.
    if (!(t >= 0))
        return -1;
    const Vector4 hit = start + direction * t;
    // The point lies inside if it is on the inner side of all three edges. The normal comes from
    // the same corner order, so the test works for either winding, and a point exactly on an edge
    // is a hit.
    for (unsigned i = 0; i < 3; ++i) {
        const Vector4& from = *corners[i];
        const Vector4& to = *corners[(i + 1) % 3];
        if (!((to - from).cross(hit - from).dot(normal) >= 0))
            return -1;
    }
    return t;
}

bool mayChangeOrigin(const SceneElement& element)
{
    if (!element.isOriginChangeable())
        Logger::log(2000, "module_scene/sceneelement", __LINE__, __func__, nullptr,
                    "Origin of element %s is not changeable!", element.getName().toUtf8().constData());
    return element.isOriginChangeable();
}

} // namespace

SceneElement::Matrix SceneElement::getCompleteTransformMatrix() const
{
    return modifyToCompleteTransformMatrix(m_Transform);
}

// operator+= sets the planned transform before it asks its listeners, so they can find out here
// where the element would go.
SceneElement::Matrix SceneElement::getFutureCompleteTransformMatrix() const
{
    return modifyToCompleteTransformMatrix(m_FutureTransform);
}

SceneElement::Matrix SceneElement::modifyToCompleteTransformMatrix(const Matrix& transform) const
{
    // A point is scaled first, then passes through the origin and last through the transform, as
    // the rightmost matrix acts first.
    const Matrix placed = transform * m_Origin;
    return m_HasScalingFactor ? placed * Matrix::createScaling(m_ScalingFactor) : placed;
}

SceneElement::Matrix SceneElement::modifyToTransformMatrix(const Matrix& complete) const
{
    if (!m_HasScalingFactor)
        return complete;
    // With complete = transform * origin * scaling, the inverses have to follow in reverse order
    // to leave only the transform.
    return complete * Matrix::createScaling(m_ScalingFactor).getInverse() * m_Origin.getInverse();
}

SceneElement::Vector SceneElement::getCenter() const
{
    return position(m_Transform);
}

/// The change as it looks from the element's own axes.
SceneElement::Matrix SceneElement::inSceneAxes(const Matrix& change) const
{
    // Multiplying the result onto m_Transform makes the change act along the scene's axes. For an
    // element turned by 90 degrees about z, a shift by (1, 0, 0) becomes (0, -1, 0) in its own
    // axes, and its centre then moves by 1 along the scene's x axis.
    const Matrix rotation = Quaternion(m_Transform).getMatrix();
    return rotation.getInverse() * change * rotation;
}

void SceneElement::setFutureTransform(const Matrix& change)
{
    // Only plans the move; m_Transform stays as it is until shiftMatrices().
    m_FutureTransform = cleaned(m_Transform * inSceneAxes(change));
}

void SceneElement::shiftMatrices()
{
    // The old place has to be saved before it is overwritten.
    m_PastTransform = m_Transform;
    m_Transform = m_FutureTransform;
}

void SceneElement::operator+=(const Matrix& change)
{
    setFutureTransform(change);
    // Listeners refuse the move by setting this to false through the event's data. A refusal
    // leaves m_Transform unchanged, and the observers are not informed.
    bool isAllowed = true;
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_TRANSFORM_STARTING, &isAllowed, this));
    if (!isAllowed)
        return;
    shiftMatrices();
    setChanged(CHANGED_TRANSFORM);
}

void SceneElement::setTransformMatrix(const Matrix& transform)
{
    if (!m_Transformable)
        Logger::log(2000, "module_scene/sceneelement", __LINE__, __func__, nullptr, "Element %s is not transformable",
                    getName().toUtf8().constData());
    // Sets an absolute place without asking listeners, unlike operator+=. The planned transform is
    // set as well, so that it does not keep an older target.
    m_PastTransform = m_Transform;
    m_Transform = transform;
    m_FutureTransform = transform;
    setChanged(CHANGED_TRANSFORM);
}

// The arguments are the place to go to, not a distance: from a centre at (2, 0, 0), translate(5,
// 0, 0) moves the element by 3.
void SceneElement::translate(double x, double y, double z)
{
    *this += translation(Vector(x, y, z, 1) - getCenter());
}

void SceneElement::rotate(const zeb::math::Vector3& axis, double angle)
{
    // A quaternion holds half the angle, which is in radians here. For pi / 2 the vector part is
    // about 0.707 times the axis and w is about 0.707. The axis may have any length but zero.
    const zeb::math::Vector3 part = axis.normalized() * std::sin(angle / 2);
    const Quaternion target(part[0], part[1], part[2], std::cos(angle / 2));
    *this += (inverse(Quaternion(m_Transform)) * target).getMatrix();
}

void SceneElement::setOrigin(const Matrix& origin)
{
    if (!mayChangeOrigin(*this))
        return;
    m_Origin = origin;
    setChanged(CHANGED_TRANSFORM);
}

void SceneElement::operator*=(const Matrix& change)
{
    // Does not inform the observers; in setOriginPosition() the move that follows does so.
    m_Origin = cleaned(m_Origin * inSceneAxes(change));
}

void SceneElement::setOriginPosition(const Vector& newPosition)
{
    if (!mayChangeOrigin(*this))
        return;
    // The origin goes back by the shift and the transform goes forward by it, so the centre moves
    // while the geometry stays. With the centre going from 0 to 2 without rotation, a point at 1
    // ends at 1 - 2 + 2 = 1.
    const Vector shift = newPosition - getCenter();
    if (shift.dot(shift) == 0)
        return;
    const Matrix oldOrigin = m_Origin;
    // operator+= does not report a refusal, so comparing with this copy is how one is noticed.
    const Matrix oldTransform = m_Transform;
    *this *= translation(-shift);
    *this += translation(shift);
    // A refused move must not leave the geometry beside its place.
    if (m_Transform == oldTransform)
        m_Origin = oldOrigin;
}

void SceneElement::resetOriginPosition()
{
    // The target is where the model's own zero point lies in the scene. After the example of a
    // centre shifted by 2 that is 0, so transform and origin both lose their shift again.
    setOriginPosition(position(getCompleteTransformMatrix()));
}

void SceneElement::rotateOrigin(Matrix& rotation, Matrix&)
{
    m_Origin = m_Origin * m_Transform * rotation * m_Transform.getInverse() * m_Origin.getInverse();
    setChanged(CHANGED_TRANSFORM);
}

void SceneElement::setScalingFactor(double factor)
{
    m_ScalingFactor = factor;
    // The factor is kept in any case, but box and diameter follow it only for elements that have
    // one. A diameter set here is not 0 unless the box has no extent, so initialize() leaves it
    // alone.
    if (!m_HasScalingFactor)
        return;
    m_ScaledBoundingBox = m_BoundingBox.scaled(factor);
    m_BoundingSphereDiameter = m_ScaledBoundingBox.getSize().length();
}

Box4& SceneElement::getBoundingBox(bool scaled)
{
    if (!scaled || !m_HasScalingFactor)
        return m_BoundingBox;
    // This overload stores the scaled box on first use; the const one below computes it each time
    // while none is stored.
    if (m_ScaledBoundingBox.isEmpty())
        m_ScaledBoundingBox = m_BoundingBox.scaled(m_ScalingFactor);
    return m_ScaledBoundingBox;
}

Box4 SceneElement::getBoundingBox(bool scaled) const
{
    if (!scaled || !m_HasScalingFactor)
        return m_BoundingBox;
    return m_ScaledBoundingBox.isEmpty() ? m_BoundingBox.scaled(m_ScalingFactor) : m_ScaledBoundingBox;
}

void SceneElement::transformStart(bool withUndo)
{
    // Taken before the event, so the stored state does not contain what listeners do in response.
    zeb::main::Memento* const memento = withUndo ? getMemento() : nullptr;
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_TRANSFORM_START, this, this));
    if (memento)
        zeb::main::UndoRedoManager::addMemento(memento);
}

void SceneElement::transformFinish(SceneElement* initiator)
{
    if (initiator == this)
        return;
    SceneElement* const first = initiator ? initiator : this;
    // Children finish before their parent. For P with child C the order is C finish, C finished, P
    // finish, P finished. The loop runs over a copy because listeners may change the list of
    // children.
    for (const auto& child : List(m_Childs))
        child->transformFinish(first);
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_TRANSFORM_FINISH, initiator, this));
    transformFinished(first);
}

void SceneElement::transformFinished(SceneElement* initiator)
{
    // With an initiator the children are left out: transformFinish() passes one, and its children
    // have already been told. Children called here get this element as initiator and so do not
    // pass the call on.
    if (!initiator)
        for (const auto& child : List(m_Childs))
            child->transformFinished(this);
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_TRANSFORM_FINISHED, initiator, this));
}

bool SceneElement::intersect(const Vector& p0, const Vector& p1, double* t)
{
    if (!m_Intersectable)
        return false;
    // The box is already scaled, so only transform and origin are applied; the complete matrix
    // would scale it twice.
    const Box4 box = std::as_const(*this).getBoundingBox(true).transformed(m_Transform * m_Origin);
    // Not normalised, so the result is a fraction of the way: 0 stands for p0 and 1 for p1. It is
    // written only on a hit, and the caller may pass null for it.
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

zeb::main::Memento* SceneElement::getMemento()
{
    return retrieveMemento(nullptr);
}

SceneElement::SceneElementMemento* SceneElement::retrieveMemento(SceneElementMemento* parent)
{
    auto* const memento = new SceneElementMemento(this);
    if (parent)
        parent->m_Childs.push_back(memento);
    // The descendants all hang directly below the first memento: for A holding B holding C, the
    // memento of A lists B and C side by side.
    SceneElementMemento* const top = parent ? parent : memento;
    for (const auto& child : m_Childs)
        child->retrieveMemento(top);
    return top;
}

SceneElement::SceneElementMemento::SceneElementMemento(SceneElement* element)
    : mp_Element(element)
    , m_Transform(element->m_Transform)
    , m_Origin(element->m_Origin)
{
}

SceneElement::SceneElementMemento::~SceneElementMemento()
{
    // The top memento owns the others, so deleting it is enough.
    for (const SceneElementMemento* child : m_Childs)
        delete child;
}

void SceneElement::SceneElementMemento::setState()
{
    if (mp_Element->isTransformable()) {
        // Set before the transform because setTransformMatrix() informs the observers, who should
        // then find both matrices restored.
        mp_Element->m_Origin = m_Origin;
        mp_Element->setTransformMatrix(m_Transform);
    }
    for (SceneElementMemento* child : m_Childs)
        child->setState();
}

zeb::main::Memento* SceneElement::SceneElementMemento::clone()
{
    // The constructor reads the element, so the copy holds its state at this moment and not the
    // matrices stored here. A copy made before setState() therefore keeps what setState()
    // replaces. One level of children is enough, since retrieveMemento() builds no deeper ones.
    auto* const copy = new SceneElementMemento(mp_Element);
    for (const SceneElementMemento* child : m_Childs)
        copy->m_Childs.push_back(new SceneElementMemento(child->mp_Element));
    return copy;
}

} // namespace zeb::scene
