#pragma once

#include "kernel/math/box4.h"
#include "kernel/math/quaternion.h"

#include <QPoint>
#include <QSize>

#include <vector>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::scene {

/// Where a view looks from.
///
/// The scene is zoomed, then turned and moved by the transform, and then stands before the eye at
/// SceneDrawer::ZOBJECTCENTER. View axes: x to the right, y up, z towards the viewer.
class Camera
{
public:
    using Matrix = zeb::math::Matrix4;
    using Quaternion = zeb::math::Quaternion<double>;
    using Vector = zeb::math::Vector4;
    using Vector3 = zeb::math::Vector3;

    static constexpr double FieldOfView = 45; ///< From bottom to top, in degrees.
    static constexpr double SmallestScale = 1e-10;
    static constexpr double LargestScale = 1e10;

    struct Ray
    {
        Vector near;
        Vector far;
    };

    const Matrix& getTransform() const { return m_Transform; }
    /// Ignores a matrix that has no finite inverse, so that a way back from the screen always exists.
    void setTransform(const Matrix& transform);
    double getScale() const { return m_Scale; }
    /// Ignores what is not finite or smaller than SmallestScale.
    void setScale(double scale);
    /// The transform with the zoom.
    Matrix getScaledTransform() const { return m_Transform * Matrix::createScaling(m_Scale); }

    /// Turns the scene about a point of it.
    void setRotation(const Quaternion& rotation, const Vector& pivot = {0, 0, 0, 1});
    /// Shows all of the boxes, as large as they fit into the view, with the mean of their centres in the middle.
    void show(const std::vector<zeb::math::Box4>& boxes, double aspectRatio);
    /// Keeps in the middle of the view what is there, when all places in the scene are multiplied by a factor. A view
    /// from far away comes nearer to a scene that gets smaller.
    void followScale(double factor);
    /// Shows the same picture as before, when all places in the scene are multiplied by a factor.
    void keepPicture(double factor) { setScale(m_Scale / factor); }
    /// Whether the middle of the box is in the picture, and all of the box before the eye.
    bool sees(const zeb::math::Box4& box, double aspectRatio) const;
    /// Whether all of the box is in the picture.
    bool seesWhole(const zeb::math::Box4& box, double aspectRatio) const;
    /// The diagonal of a box before the eye, as a part of the picture's height.
    double getSeenSize(const zeb::math::Box4& box) const;

    /// As setRotation() does, by a change in view axes.
    void turn(const Quaternion& rotation, const Vector& pivot = {0, 0, 0, 1});
    void pan(double x, double y);
    /// Makes all larger by a factor; what is in the middle of the view stays there.
    void zoom(double factor);
    /// To turn the scene about: its origin or, when that is out of view, what is in the middle.
    Vector getPivot(double aspectRatio) const;

    /// By the angles about the axes of the view: first to the side, then up or down.
    static Quaternion rotationBy(const Vector3& angles);

    /// A way given in view axes, as one in scene axes, without the zoom.
    Vector toScene(const Vector& way) const;
    Matrix toScene(const Quaternion& viewRotation) const;
    static Matrix getProjection(double aspectRatio);
    /// What lies under a point of a view, in scene coordinates, from the near plane to the far one.
    Ray getRay(QPointF position, QSizeF viewSize) const;

    bool operator==(const Camera& other) const { return m_Transform == other.m_Transform && m_Scale == other.m_Scale; }

    void saveTo(QXmlStreamWriter* writer) const;
    /// Reads to the end of the element "window". What is missing or can't be used gets its first value.
    void loadFrom(QXmlStreamReader* reader);

private:
    /// From the scene to the picture, which reaches from -w to w on every axis.
    Matrix getPictureMatrix(double aspectRatio) const;

    Matrix m_Transform = Matrix::createIdentity();
    double m_Scale = 1;
    double m_OldScale = 1;
};

} // namespace zeb::scene
