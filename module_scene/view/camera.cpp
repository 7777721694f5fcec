/*
 * Holds a view as a matrix plus a separate zoom, and derives from them the picture, the rays under
 * the mouse and the checks of what is in view. The zoom acts on scene points first, so the
 * translation counts in zoomed lengths and has to be scaled along when the middle of the view is
 * to stay. Turns, fits and loaded matrices go through setTransform(), which keeps the old matrix
 * when the new one has no finite inverse; pan() and zoom() write to the translation directly. The
 * inverses taken for pivots, ways and rays rely on that.
 */
#include "module_scene/view/camera.h"

#include "module_scene/io/xmlvalues.h"
#include "module_scene/view/scenedrawer.h"

#include <algorithm>
#include <cmath>

namespace zeb::scene {

namespace {

using Matrix = Camera::Matrix;
using Quaternion = Camera::Quaternion;

bool isFinite(const Matrix& matrix)
{
    return std::all_of(matrix.data(), matrix.data() + 16, [](double value) { return std::isfinite(value); });
}

bool isInvertible(const Matrix& matrix)
{
    // The inverse may throw or hold infinite entries; both count as not invertible.
    try {
        return isFinite(matrix) && isFinite(matrix.getInverse());
    } catch (const zeb::Exception&) {
        return false;
    }
}

bool isScale(double scale)
{
    return std::isfinite(scale) && scale >= Camera::SmallestScale;
}

// For a unit quaternion this is the opposite turn.
Quaternion conjugated(const Quaternion& q)
{
    return {-q.x(), -q.y(), -q.z(), q.w()};
}

/// For points as columns; the matrices of the math library are the transposed ones.
Matrix rotationMatrix(const Quaternion& q)
{
    return conjugated(q).getMatrix();
}

Matrix withoutTranslation(Matrix matrix)
{
    for (int row = 0; row < 3; ++row)
        matrix(row, 3) = 0;
    return matrix;
}

/// Half the height of what is seen at distance 1.
const double HalfHeight = std::tan(Camera::FieldOfView * M_PI / 360);

QString text(double value)
{
    // By default QString::number() keeps six digits, and 1234.5678 would come back as 1234.57.
    return QString::number(value, 'g', 16);
}

} // namespace

void Camera::setTransform(const Matrix& transform)
{
    // Both are tested because both get inverted: the whole matrix for rays and pivots, the one
    // without translation in toScene().
    if (isInvertible(transform) && isInvertible(withoutTranslation(transform)))
        m_Transform = transform;
}

void Camera::setScale(double scale)
{
    if (isScale(scale))
        m_Scale = scale;
}

Camera::Vector Camera::getPivot(double aspectRatio) const
{
    const Vector origin(0, 0, 0, 1);
    const Vector place = m_Transform * origin;
    // Half of what is seen from bottom to top at the depth of the origin. Behind the eye it is
    // negative, so the comparisons below fail and the origin counts as out of view.
    const double height = (-SceneDrawer::ZOBJECTCENTER - place[2]) * HalfHeight;
    const bool isInView = std::abs(place[0]) < height * aspectRatio && std::abs(place[1]) < height &&
                          std::abs(place[2]) < -SceneDrawer::ZOBJECTCENTER * HalfHeight;
    // The inverse gives the scene point that the view matrix puts at (0, 0, 0), which is the
    // middle of the view.
    return isInView ? origin : getScaledTransform().getInverse() * origin;
}

void Camera::setRotation(const Quaternion& rotation, const Vector& pivot)
{
    Matrix transform = m_Transform;
    const Matrix matrix = rotation.getMatrix();
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            transform(row, column) = matrix(row, column);
    // The matrix acts on zoomed points, so the pivot is zoomed before its way is measured. Taking
    // off the way it would make under the new rotation leaves it where it was on the screen.
    const Vector zoomed = Matrix::createScaling(m_Scale) * pivot;
    const Vector way = transform * zoomed - m_Transform * zoomed;
    for (int row = 0; row < 3; ++row)
        transform(row, 3) -= way[row];
    setTransform(transform);
}

void Camera::show(const std::vector<zeb::math::Box4>& boxes, double aspectRatio)
{
    const Matrix rotation = withoutTranslation(m_Transform);
    const Matrix projection = getProjection(aspectRatio);
    Vector middle;
    for (const auto& box : boxes)
        middle += rotation * box.getCenter() / double(boxes.size());
    // From the middle to the eye, so that each corner is just within the picture.
    double distance = 0;
    for (const auto& box : boxes)
        for (unsigned i = 0; i < 8; ++i) {
            const Vector corner = rotation * box.getVertex(i) - middle;
            const double width = std::abs(corner[0]) * projection(0, 0),
                         height = std::abs(corner[1]) * projection(1, 1);
            // A corner fits when its sideways extent times the projection is no more than its
            // depth, distance - corner[2]. With an aspect ratio of 1, a corner at (1, 0, 1) from
            // the middle needs 1 + 2.414 = 3.414.
            distance = std::max(distance, corner[2] + std::max(width, height));
        }
    // The eye is at a fixed distance from the middle, so the scene is scaled until the distance
    // found matches it. This comes before the translation, which is in zoomed lengths. Without any
    // extent the zoom stays as it is.
    if (distance > 0)
        setScale(-SceneDrawer::ZOBJECTCENTER / distance);
    setTransform(Matrix::createTranslation(-m_Scale * middle[0], -m_Scale * middle[1], -m_Scale * middle[2]) *
                 rotation);
}

void Camera::followScale(double factor)
{
    Matrix transform = m_Transform;
    for (int row = 0; row < 3; ++row)
        transform(row, 3) *= factor;
    setTransform(transform);
    // The zoom comes nearer by what the scene shrank, but not beyond 1: at factor 0.5 a zoom of
    // 0.1 becomes 0.2, at factor 0.1 a zoom of 0.5 becomes 1. It has to follow setTransform(),
    // which would overwrite the translation that zoom() scales.
    if (factor < 1 && m_Scale < 1)
        zoom(1 / std::max(factor, m_Scale));
}

Matrix Camera::getPictureMatrix(double aspectRatio) const
{
    return getProjection(aspectRatio) * Matrix::createTranslation(0, 0, SceneDrawer::ZOBJECTCENTER) *
           getScaledTransform();
}

bool Camera::seesWhole(const zeb::math::Box4& box, double aspectRatio) const
{
    const Matrix toPicture = getPictureMatrix(aspectRatio);
    for (unsigned i = 0; i < 8; ++i) {
        const Vector corner = toPicture * box.getVertex(i);
        // The fourth coordinate is the depth before the eye. Behind the eye it is negative and
        // below any absolute value, so such a corner fails without a test of its own.
        if (std::max({std::abs(corner[0]), std::abs(corner[1]), std::abs(corner[2])}) > corner[3])
            return false;
    }
    return true;
}

bool Camera::sees(const zeb::math::Box4& box, double aspectRatio) const
{
    const Matrix toPicture = getPictureMatrix(aspectRatio);
    for (unsigned i = 0; i < 8; ++i)
        if (const Vector corner = toPicture * box.getVertex(i); std::abs(corner[2]) > corner[3])
            return false;
    const Vector middle = toPicture * box.getCenter();
    return std::abs(middle[0]) <= middle[3] && std::abs(middle[1]) <= middle[3];
}

double Camera::getSeenSize(const zeb::math::Box4& box) const
{
    // The depth of the box's middle before the eye. The result is a sensible size only when this
    // is positive, so callers need a box that stands before the eye.
    const double distance = -SceneDrawer::ZOBJECTCENTER - (getScaledTransform() * box.getCenter())[2];
    return m_Scale * box.getSize().length() / (2 * HalfHeight * distance);
}

void Camera::turn(const Quaternion& rotation, const Vector& pivot)
{
    // By way of quaternions, so that thousands of steps leave a pure rotation.
    setRotation(Quaternion(m_Transform) * conjugated(rotation), pivot);
}

void Camera::pan(double x, double y)
{
    // In view axes and zoomed lengths. The rotation is untouched, so the matrix stays invertible.
    m_Transform(0, 3) += x;
    m_Transform(1, 3) += y;
}

void Camera::zoom(double factor)
{
    m_OldScale = m_Scale;
    m_Scale = std::clamp(m_Scale * factor, SmallestScale, LargestScale);
    // Scales by the change that was really made, not by the factor: at LargestScale a factor of 2
    // changes nothing, and the translation must not double either.
    for (int row = 0; row < 3; ++row)
        m_Transform(row, 3) *= m_Scale / m_OldScale;
}

Quaternion Camera::rotationBy(const Vector3& angles)
{
    const auto about = [&angles](int axis) {
        double part[3] = {};
        // A quaternion holds half the angle: a quarter turn about x gives 0.707 for both x and w.
        part[axis] = std::sin(angles[axis] / 2);
        return Quaternion(part[0], part[1], part[2], std::cos(angles[axis] / 2));
    };
    // The rightmost factor acts first: about y, then x, then z.
    return about(2) * about(0) * about(1);
}

Camera::Vector Camera::toScene(const Vector& way) const
{
    return withoutTranslation(m_Transform).getInverse() * way;
}

Matrix Camera::toScene(const Quaternion& viewRotation) const
{
    const Quaternion view(m_Transform);
    // Read from the right: from scene into view axes, turned there, and back into scene axes.
    return rotationMatrix(view * viewRotation * conjugated(view));
}

Matrix Camera::getProjection(double aspectRatio)
{
    constexpr double Near = SceneDrawer::ZNEAR, Far = SceneDrawer::ZFAR;
    Matrix projection;
    projection(0, 0) = 1 / (HalfHeight * aspectRatio);
    projection(1, 1) = 1 / HalfHeight;
    // These two entries map the near plane to -1 and the far plane to 1 once divided by the depth,
    // which the -1 in the last row supplies.
    projection(2, 2) = (Near + Far) / (Near - Far);
    projection(2, 3) = 2 * Near * Far / (Near - Far);
    projection(3, 2) = -1;
    return projection;
}

Camera::Ray Camera::getRay(QPointF position, QSizeF viewSize) const
{
    // Slopes of the ray at distance 1. Both are divided by the height, as the field of view is
    // vertical: in a view of 200 by 100, the upper right corner gives 2 * HalfHeight and
    // HalfHeight. The height must not be 0.
    const double x = (2 * position.x() - viewSize.width()) / viewSize.height() * HalfHeight;
    const double y = (1 - 2 * position.y() / viewSize.height()) * HalfHeight;

    const Matrix toEye = Matrix::createTranslation(0, 0, SceneDrawer::ZOBJECTCENTER) * getScaledTransform();
    const Matrix toScene = toEye.getInverse();
    const auto at = [&](double distance) { return toScene * Vector(x * distance, y * distance, -distance, 1); };
    return {at(SceneDrawer::ZNEAR), at(SceneDrawer::ZFAR)};
}

void Camera::saveTo(QXmlStreamWriter* writer) const
{
    writer->writeStartElement("transform");
    xml::writeEntries(*writer, m_Transform);
    writer->writeEndElement();
    writer->writeTextElement("scale", text(m_Scale));
    writer->writeTextElement("oldscale", text(m_OldScale));
}

void Camera::loadFrom(QXmlStreamReader* reader)
{
    *this = {};
    Matrix transform = Matrix::createIdentity();
    bool isUsable = true;
    const auto readNumber = [reader] {
        // Text that is no number reads as 0, which isScale() refuses, so the first value stays.
        return reader->readElementText(QXmlStreamReader::SkipChildElements).toDouble();
    };
    while (!reader->atEnd() && !(reader->isEndElement() && reader->name() == "window")) {
        reader->readNext();
        if (!reader->isStartElement())
            continue;
        if (reader->name() == "entry") {
            isUsable &= xml::readEntry(*reader, transform);
        } else if (reader->name() == "scale") {
            setScale(readNumber());
        } else if (reader->name() == "oldscale") {
            const double scale = readNumber();
            if (isScale(scale))
                m_OldScale = scale;
        }
    }
    // One unusable entry discards the whole matrix, since a mixture of read and identity entries
    // would be no real view.
    if (isUsable)
        setTransform(transform);
}

} // namespace zeb::scene
