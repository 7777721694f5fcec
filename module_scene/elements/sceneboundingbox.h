#pragma once

#include "module_scene/tree/scalefollower.h"
#include "module_scene/tree/sceneelement.h"

namespace zeb::scene {

/// A box with which the user marks a region, with a handle at every corner.
class SceneBoundingBox : public SceneElement, public ScaleFollower
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    class Dragger;

    SceneBoundingBox();
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    /// In scene coordinates.
    zeb::math::Box4 getBox() const { return m_Box.get(); }

    void drawGL() override;
    void initializeGL() override {}
    /// Both make the box a cube again and bring the handles along.
    void setFutureTransform(const Matrix& change) override;
    void setTransformMatrix(const Matrix& transform) override;
    void followScale(const Matrix& transform, double factor) override;

private:
    void placeCube(const Matrix& transform);
    /// The opposite corner stays, and the sides stay parallel to those of the box.
    void moveCorner(unsigned corner, const Vector& position);

    zeb::util::Guarded<zeb::math::Box4> m_Box;
};

class SceneBoundingBox::Dragger : public SceneElement, public ScaleFollower
{
public:
    Dragger(SceneBoundingBox* box, unsigned corner);

    QString getTypeName() const override { return "SceneBoundingBox::Dragger"; }
    unsigned getCorner() const { return m_Corner; }

    void drawGL() override;
    void initializeGL() override {}
    void setFutureTransform(const Matrix& change) override;
    void setTransformMatrix(const Matrix& transform) override;
    void followScale(const Matrix& transform, double) override { SceneElement::setTransformMatrix(transform); }

private:
    void takeCornerTo(const Matrix& transform);

    unsigned m_Corner;
};

} // namespace zeb::scene
