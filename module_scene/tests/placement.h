/*
 * Turns matrices, vectors and element centres into plain lists of doubles, so that one matcher
 * with a tolerance serves them all, and adds models of a chosen size to a scene.
 */
#pragma once

#include "module_scene/tests/fixtures.h"

/// For tests of where elements stand.
namespace zeb::scene::fixtures {

using zeb::math::Matrix4;
using zeb::math::Vector3;

inline std::vector<double> numbersOf(const Matrix4& matrix)
{
    return {matrix.data(), matrix.data() + 16};
}

inline std::vector<double> numbersOf(const Vector3& vector)
{
    return {vector.data(), vector.data() + 3};
}

inline std::vector<double> positionOf(const SceneElement& element)
{
    const SceneElement::Vector center = element.getCenter();
    return {center[0], center[1], center[2]};
}

// Lists of different length do not match either.
inline auto areNear(const std::vector<double>& numbers, double tolerance = 1e-10)
{
    return testing::Pointwise(testing::DoubleNear(tolerance), numbers);
}

/// A model whose box has this size and lies around its origin.
inline SceneVCGModel* addBlock(Scene& scene, const QString& name, double x, double y, double z)
{
    // One triangle is enough, since its corners touch all six sides of the box.
    auto* const model = new SceneVCGModel(
        makeMesh({{-x / 2, -y / 2, -z / 2}, {x / 2, -y / 2, z / 2}, {x / 2, y / 2, z / 2}}, {{0, 1, 2}}), name);
    scene.addElement(model);
    return model;
}

} // namespace zeb::scene::fixtures
