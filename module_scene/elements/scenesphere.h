#pragma once

#include "module_scene/model/facesearch.h"
#include "module_scene/tree/scalefollower.h"

namespace zeb::scene {

class CFaceO;

/// A sphere with which the user marks a region; a handle sets its radius.
class SceneSphere : public SceneElement, public ScaleFollower
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    class Dragger;

    SceneSphere();
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    double getRadius() const;

    /// In all models of the same scene. A face is inside when one of its corners is.
    FaceIndices getFacesInside() const;
    bool isInside(const SceneVCGModel* model, const CFaceO* face) const;

    void drawGL() override;
    void initializeGL() override {}
    /// Both bring the handle along, so the radius stays.
    void setFutureTransform(const Matrix& change) override;
    void setTransformMatrix(const Matrix& transform) override;
    void followScale(const Matrix& transform, double) override { SceneElement::setTransformMatrix(transform); }

private:
    bool mayContainPartOf(const SceneVCGModel& model) const;

    zeb::util::ZPointer<SceneElement> m_Dragger;
};

class SceneSphere::Dragger : public SceneElement
{
public:
    Dragger();

    QString getTypeName() const override { return "SceneSphere::Dragger"; }
    void drawGL() override;
    void initializeGL() override {}
};

} // namespace zeb::scene
