#include "module_scene/view/elementmover.h"

namespace zeb::scene {

namespace {

using Matrix = ElementMover::Matrix;
using Vector = SceneElement::Vector;

Matrix rotationOf(const SceneElement& element)
{
    Matrix rotation = element.getTransformMatrix();
    for (int row = 0; row < 3; ++row)
        rotation(row, 3) = 0;
    return rotation;
}

} // namespace

void ElementMover::begin(const zeb::util::ZPointer<SceneElement>& element)
{
    m_Element = element;
    m_OriginAtBegin = element->getOrigin();
    m_Element->transformStart(true);
}

void ElementMover::end()
{
    const auto element = m_Element;
    m_Element = {};
    element->transformFinish(nullptr);
}

void ElementMover::turn(const Camera& camera, const Camera::Quaternion& rotation)
{
    const auto component = [&](AXIS axis, double value) { return m_FreeAxes & axis ? value : 0; };
    *m_Element += camera.toScene(Camera::Quaternion(component(X, rotation.x()), component(Y, rotation.y()),
                                                    component(Z, rotation.z()), rotation.w()));
}

void ElementMover::shift(const Camera& camera, double x, double y, bool pivotOnly)
{
    move(inMode(camera, x, y), pivotOnly);
}

void ElementMover::push(const Camera& camera, double distance, bool pivotOnly)
{
    move(camera.toScene(Matrix::createTranslation(0, 0, -distance)), pivotOnly);
}

Matrix ElementMover::toLocal(const SceneElement& element, const Camera& camera, double x, double y, double z)
{
    const Matrix rotation = rotationOf(element);
    return rotation.getInverse() * camera.toScene(Matrix::createTranslation(x, y, z)) * rotation;
}

Matrix ElementMover::inMode(const Camera& camera, double x, double y) const
{
    const auto alongFreeAxes = [this](double x, double y, double z) {
        return Matrix::createTranslation(m_FreeAxes & X ? x : 0, m_FreeAxes & Y ? y : 0, m_FreeAxes & Z ? z : 0);
    };
    if (m_Mode == GLOBAL)
        return alongFreeAxes(x, y, 0);
    if (m_Mode == SCREEN)
        return camera.toScene(alongFreeAxes(x, y, 0));
    const Matrix local = toLocal(*m_Element, camera, x, y, 0);
    const Matrix rotation = rotationOf(*m_Element);
    return rotation * alongFreeAxes(local(0, 3), local(1, 3), local(2, 3)) * rotation.getInverse();
}

void ElementMover::move(const Matrix& change, bool pivotOnly)
{
    if (pivotOnly && m_Element->isOriginChangeable())
        m_Element->setOriginPosition(m_Element->getCenter() + Vector(change(0, 3), change(1, 3), change(2, 3), 0));
    else
        *m_Element += change;
}

} // namespace zeb::scene
