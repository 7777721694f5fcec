#pragma once

#include "module_scene/tree/sceneelement.h"

#include <QColor>

#include <atomic>

namespace zeb::scene {

/// A plane that the user places. It lies at the element's position, across its z axis.
class PlaneElement : public SceneElement
{
public:
    /// All points p with p · normal = constant.
    struct Plane
    {
        double constant;
        Vector normal;
    };

    Vector getPlaneBase() const { return getCenter(); }
    /// Listeners cannot refuse it.
    void setPlaneBase(const Vector& base);
    Vector getPlaneNormal() const;
    Plane getPlane() const;

    void drawGL() override;
    void initializeGL() override {}

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

protected:
    PlaneElement(const QString& name, const QColor& color);

    /// In single precision, so that a point of the plane stays on it after a turn.
    static double project(const Vector& point, const Vector& normal);

private:
    QColor m_Color;
};

} // namespace zeb::scene
