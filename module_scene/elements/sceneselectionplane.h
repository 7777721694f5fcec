#pragma once

#include "module_scene/elements/planeelement.h"
#include "module_scene/model/facesearch.h"
#include "module_scene/tree/sceneelementfactory.h"

namespace zeb::scene {

/// A plane that parts the faces of the models under its parent.
class SceneSelectionPlane : public PlaneElement
{
public:
    static const QString TypeName;

    explicit SceneSelectionPlane(const QString& name);
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    void setPlaneNormal(const Vector& normal);

    /// A face is above when one of its corners is on or above the plane.
    FaceIndices getFacesAbove() const;

private:
    static const SceneElementFactory::Register m_Register;
};

} // namespace zeb::scene
