/*
 * Marks a ball in the scene and tells which faces reach into it. The radius is stored nowhere: it
 * is the distance from the centre to the handle, so dragging the handle alone resizes the sphere,
 * and moving the sphere has to take the handle along. Face tests first rule out distant models by
 * their bounds and then look at single corners.
 */
#include "module_scene/elements/scenesphere.h"

#include "module_scene/elements/handle.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QCoreApplication>

namespace zeb::scene {

const QString SceneSphere::TypeName = "Sphere";
const bool SceneSphere::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &SceneSphere::createElement);

SceneSphere::SceneSphere()
    : SceneElement(QCoreApplication::translate("SceneSphere", "Sphere"))
    , m_Dragger(new Dragger)
{
    m_ViewOrientationEnabled = false;
    m_Reparentable = false;
    m_Manipulator = true;
    attachHandle(this, m_Dragger.get());
}

SceneElement* SceneSphere::createElement()
{
    return new SceneSphere;
}

double SceneSphere::getRadius() const
{
    return (m_Dragger->getCenter() - getCenter()).length();
}

FaceIndices SceneSphere::getFacesInside() const
{
    // Climbs to the topmost ancestor, so that models anywhere in the tree are found and not just
    // those near the sphere.
    const SceneElement* root = this;
    while (const SceneElement* const parent = root->getParentSceneElement().get())
        root = parent;
    // Centre and radius are taken once, so one search measures all its points against the same
    // sphere.
    const Vector center = getCenter();
    const double radius = getRadius();
    return findFaces(
        *root, [this](const SceneVCGModel& model) { return mayContainPartOf(model); },
        [=](const Vector& point) { return (point - center).length() <= radius; });
}

bool SceneSphere::isInside(const SceneVCGModel* model, const CFaceO* face) const
{
    if (!mayContainPartOf(*model))
        return false;
    // Corners are stored in the model's own coordinates and must be brought into the scene first.
    // One corner within the radius is enough; a large face that only crosses the ball with its
    // middle does not count.
    const Matrix transform = model->getCompleteTransformMatrix();
    for (int corner = 0; corner < 3; ++corner) {
        const vcg::Point3<double>& p = face->V(corner)->P();
        if ((transform * Vector(p[0], p[1], p[2], 1) - getCenter()).length() <= getRadius())
            return true;
    }
    return false;
}

/// By the middle of the model's box: its geometry may lie far from its own origin.
bool SceneSphere::mayContainPartOf(const SceneVCGModel& model) const
{
    const Vector middle = model.getCompleteTransformMatrix() * model.getBoundingBox(false).getCenter();
    // Compares with the whole diameter, not half of it, so the test errs on the side of letting
    // models through. With radius 50 and diameter 20, a model 65 away passes, as 15 is below 20,
    // and is then sorted out corner by corner.
    return (middle - getCenter()).length() - getRadius() <= model.getBoundingSphereDiameter();
}

void SceneSphere::drawGL()
{
    usePlainColors();
    glColor3f(0, 0.9f, 0);
    drawWireSphere(getRadius(), 20, 20);
}

void SceneSphere::setFutureTransform(const Matrix& change)
{
    SceneElement::setFutureTransform(change);
    *m_Dragger += change;
}

void SceneSphere::setTransformMatrix(const Matrix& transform)
{
    // The handle goes first, because the shift is the difference to the sphere's former place;
    // afterwards it would be 0. A sphere moved from x = 0 to 30 takes its handle from 50 to 80,
    // and the radius stays 50. Only the translation is passed on, not a turn.
    Matrix handle = m_Dragger->getTransformMatrix();
    for (unsigned row = 0; row < 3; ++row)
        handle(row, 3) += transform(row, 3) - getTransformMatrix()(row, 3);
    m_Dragger->setTransformMatrix(handle);
    SceneElement::setTransformMatrix(transform);
}

SceneSphere::Dragger::Dragger()
    : SceneElement(QCoreApplication::translate("SceneSphere", "SphereDragger"))
{
    m_ViewOrientationEnabled = false;
    m_Reparentable = false;
    m_Manipulator = true;
    // This distance from the origin is the radius of a new sphere.
    placeAt(Matrix::createTranslation(50, 0, 0));
}

void SceneSphere::Dragger::drawGL()
{
    drawHandle();
}

} // namespace zeb::scene
