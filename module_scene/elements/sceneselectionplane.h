#pragma once

#include "module_scene/model/facesearch.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QColor>

namespace zeb::scene {

/// A plane that parts the faces of the models under its parent. It lies at the element's position,
/// across its z axis.
class SceneSelectionPlane : public SceneElement
{
public:
    static const QString TypeName;

    /// All points p with p · normal = constant.
    struct Plane
    {
        double constant;
        Vector normal;
    };

    explicit SceneSelectionPlane(const QString& name);
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    Vector getPlaneBase() const { return getCenter(); }
    /// Asks nobody.
    void setPlaneBase(const Vector& base);
    Vector getPlaneNormal() const;
    void setPlaneNormal(const Vector& normal);
    Plane getPlane() const;

    /// A face is above when one of its corners is on or above the plane.
    FaceIndices getFacesAbove() const;

    void drawGL() override;
    void initializeGL() override {}

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const bool& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene, bool& abort) override;

private:
    static const SceneElementFactory::Register m_Register;

    QColor m_Color{0, 230, 0};
};

} // namespace zeb::scene
