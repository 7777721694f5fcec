#include "module_scene/tree/modelplacement.h"

#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/scalefollower.h"

#include <array>
#include <cmath>

namespace zeb::scene {

using zeb::math::Box4;
using zeb::math::Vector4;

namespace {

/// Free space between a new model and the one that it was moved away from.
constexpr double Gap = 5;
/// Directions that differ by less count as one.
constexpr double SmallestSine = 1e-6;

using Axes = std::array<Vector4, 3>;

Vector4 getFaceNormal(const Box4& box, unsigned corner, unsigned next, unsigned last)
{
    const Vector4& origin = box.getVertex(corner);
    return (box.getVertex(next) - origin).cross(box.getVertex(last) - origin).normalized();
}

/// The part of the vector that is square to all axes. Those not known yet are zero.
Vector4 getRest(Vector4 vector, const Axes& axes)
{
    for (const Vector4& axis : axes)
        vector = vector - axis * vector.dot(axis);
    return vector;
}

/// An orthonormal set that runs along the edges of the box, as far as these have directions of their own.
Axes completeAxes(const Box4& box)
{
    constexpr unsigned Neighbours[] = {3, 1, 6}; // of corner 0, along x, y and z
    Axes axes;
    for (unsigned i = 0; i < 3; ++i) {
        const Vector4 edge = (box.getVertex(0) - box.getVertex(Neighbours[i])).normalized();
        if (const Vector4 rest = getRest(edge, axes); rest.length() > SmallestSine)
            axes[i] = rest.normalized();
    }
    // One of the scene's three axes always keeps a rest of at least 1 / √3.
    for (Vector4& axis : axes)
        for (const Vector4& candidate : {Vector4(1, 0, 0, 0), Vector4(0, 1, 0, 0), Vector4(0, 0, 1, 0)})
            if (const Vector4 rest = getRest(candidate, axes); axis.length() == 0 && rest.length() > 0.5)
                axis = rest.normalized();
    return axes;
}

/// They always span the space, so that boxes which are far apart are never taken to meet.
Axes getAxes(const Box4& box)
{
    const Axes normals{getFaceNormal(box, 0, 6, 1), getFaceNormal(box, 5, 6, 0), getFaceNormal(box, 0, 1, 3)};
    const bool hasVolume = std::abs(normals[0].cross(normals[1]).dot(normals[2])) > SmallestSine;
    return hasVolume ? normals : completeAxes(box);
}

SceneElement::Matrix withScaledTranslation(SceneElement::Matrix matrix, double factor)
{
    for (unsigned i = 12; i < 15; ++i)
        matrix[i] = Vector4::clean(matrix[i] * factor);
    matrix[15] = 1;
    return matrix;
}

bool isFinite(const Box4& box)
{
    double sum = 0;
    for (unsigned i = 0; i < 3; ++i)
        sum += box.getCenter()[i] + box.getSize()[i];
    for (unsigned corner = 0; corner < 8; ++corner)
        for (unsigned i = 0; i < 3; ++i)
            sum += box.getVertex(corner)[i];
    return std::isfinite(sum);
}

} // namespace

/// Two boxes are apart exactly when their shadows are apart on one of 15 axes: the three of each box
/// and the cross products of one of each. Projections are rounded to single precision, which lets
/// boxes touch whose places were computed.
bool boundingBoxesIntersect(const Box4& a, const Box4& b)
{
    if (!isFinite(a) || !isFinite(b))
        return false;
    const Axes axesA = getAxes(a);
    const Axes axesB = getAxes(b);
    const Vector4 halfA = a.getSize() * 0.5;
    const Vector4 halfB = b.getSize() * 0.5;
    const Vector4 distance = b.getCenter() - a.getCenter();

    double t[3];    // distance of the centres along the axes of a
    double r[3][3]; // axes of b along those of a
    double s[3][3]; // their magnitudes
    for (unsigned i = 0; i < 3; ++i) {
        t[i] = static_cast<float>(distance.dot(axesA[i]));
        for (unsigned j = 0; j < 3; ++j) {
            r[i][j] = static_cast<float>(axesA[i].dot(axesB[j]));
            s[i][j] = std::abs(r[i][j]);
        }
    }

    for (unsigned i = 0; i < 3; ++i)
        if (std::abs(t[i]) > halfA[i] + halfB[0] * s[i][0] + halfB[1] * s[i][1] + halfB[2] * s[i][2])
            return false;
    for (unsigned j = 0; j < 3; ++j)
        if (std::abs(t[0] * r[0][j] + t[1] * r[1][j] + t[2] * r[2][j]) >
            halfA[0] * s[0][j] + halfA[1] * s[1][j] + halfA[2] * s[2][j] + halfB[j])
            return false;
    for (unsigned i = 0; i < 3; ++i) {
        const unsigned i1 = (i + 1) % 3;
        const unsigned i2 = (i + 2) % 3;
        for (unsigned j = 0; j < 3; ++j) {
            const unsigned j1 = (j + 1) % 3;
            const unsigned j2 = (j + 2) % 3;
            if (std::abs(t[i2] * r[i1][j] - t[i1] * r[i2][j]) >
                halfA[i1] * s[i2][j] + halfA[i2] * s[i1][j] + halfB[j1] * s[i][j2] + halfB[j2] * s[i][j1])
                return false;
        }
    }
    return true;
}

/// Starts again with the first box after every move, since the place depends on the order.
double findFreePlace(Box4 box, const std::vector<Box4>& others)
{
    double shift = 0;
    for (std::size_t i = 0; i < others.size();) {
        if (!boundingBoxesIntersect(others[i], box)) {
            ++i;
            continue;
        }
        const double step = (others[i].getSize()[2] + box.getSize()[2]) * 0.5 + Gap;
        // Far out the step can be lost in rounding.
        if (!(shift + step > shift))
            break;
        shift += step;
        Vector4 center = box.getCenter();
        center[2] += step;
        box = Box4(center, box.getSize());
        i = 0;
    }
    return shift;
}

void rescalePositions(const SceneElement::List& elements, double factor)
{
    // Moving an element may move others, so all places are taken before.
    for (const auto& [element, pose] : getPoses(elements)) {
        if (auto* const follower = dynamic_cast<ScaleFollower*>(element.get()))
            follower->followScale(withScaledTranslation(pose.transform, factor), factor);
        else if (element->isTransformable())
            element->setTransformMatrix(withScaledTranslation(pose.transform, factor));
        if (element->isOriginChangeable())
            element->setOrigin(withScaledTranslation(pose.origin, factor));
    }
    // They have heard of the new scale while their members still stood as before.
    refitGroups(elements);
    for (const auto& element : elements)
        if (auto* const selection = dynamic_cast<MultipleElementsSelection*>(element.get()))
            selection->update();
}

} // namespace zeb::scene
