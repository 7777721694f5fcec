#pragma once

#include "module_fittingtools/fittedelement.h"
#include "module_scene/tree/sceneelementfactory.h"

namespace zeb::scene::fittingtools {

/// Shows the plane through two points of a model while the user turns it. Projects do not hold it.
class SceneFitToLinePlane : public FittedElement
{
public:
    static const QString TypeName;
    static const SceneElementFactory::Register m_Register;

    /// The points are in the coordinates of the reference.
    SceneFitToLinePlane(SceneElement* reference, const Vector& first, const Vector& second, const QString& name);

    QString getTypeName() const override { return TypeName; }

    const Vector& getFirstPoint() const { return m_First; }
    const Vector& getSecondPoint() const { return m_Second; }
    /// See getTurnedNormal().
    void setDegree(double degree);
    Vector getPlaneNormal() const;

private:
    void drawOnReference() override;

    const Vector m_First;
    const Vector m_Second;
    std::atomic<double> m_Degree{0};
};

} // namespace zeb::scene::fittingtools
