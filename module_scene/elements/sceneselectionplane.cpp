/*
 * Turns a plane to a given normal and finds the faces on its upper side. The search covers what
 * hangs under the plane's parent and takes base and normal once beforehand, so every point is
 * measured against the same plane.
 */
#include "module_scene/elements/sceneselectionplane.h"

#include "module_scene/model/scenevcgmodel.h"

#include <algorithm>
#include <cmath>

namespace zeb::scene {

const QString SceneSelectionPlane::TypeName = "SceneSelectionPlane";
const SceneElementFactory::Register SceneSelectionPlane::m_Register(SceneSelectionPlane::TypeName,
                                                                    &SceneSelectionPlane::createElement);

SceneSelectionPlane::SceneSelectionPlane(const QString& name)
    : PlaneElement(name, QColor(0, 230, 0))
{
}

SceneElement* SceneSelectionPlane::createElement()
{
    return new SceneSelectionPlane(QString());
}

void SceneSelectionPlane::setPlaneNormal(const Vector& normal)
{
    // The normal must have length 1 for this to be the cosine of its angle to the z axis: (0, 0.6,
    // 0.8) gives about 37 degrees. Rounding may carry it slightly past 1, where acos would return
    // NaN, hence the clamp.
    const float cosine = std::clamp(normal[2], -1.0, 1.0);
    const Vector axis = Vector(normal[1], -normal[0], 0, 0).normalized();
    const Matrix rotation = Matrix::createRotation(axis, std::acos(cosine));
    Matrix transform = getTransformMatrix();
    // The first twelve elements are the three axis columns; the position behind them stays.
    for (unsigned i = 0; i < 12; ++i)
        transform[i] = rotation[i];
    replaceTransform(transform);
    setChanged(CHANGED_TRANSFORM);
}

FaceIndices SceneSelectionPlane::getFacesAbove() const
{
    // Without a parent there is nothing to search, and the result is empty.
    const auto parent = getParentSceneElement();
    if (!parent)
        return {};
    const Vector base = getPlaneBase();
    const Vector normal = getPlaneNormal();
    return findFaces(
        *parent, [](const SceneVCGModel&) { return true; },
        [=](const Vector& point) { return project(point - base, normal) >= 0; });
}

} // namespace zeb::scene
