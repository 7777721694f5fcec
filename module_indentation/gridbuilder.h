#pragma once

#include "module_indentation/grid.h"
#include "module_scene/tree/sceneelement.h"

#include <list>

namespace zeb::indentation {

/// Makes the grids of every type. Reads the scene and changes nothing. What cannot be built throws zeb::Exception
/// with a text for the user, before memory is taken for it.
///
/// The directions of a plane or an axis are turned onto in the right-handed sense, unlike Matrix::createRotation.
class GridBuilder
{
public:
    using ElementHandle = zeb::util::ZPointer<zeb::scene::SceneElement>;
    using Matrix = zeb::math::Matrix4;

    GridBuilder() = delete;

    /// Never null. Types that the scene does not allow, and unknown ones, give a full sphere.
    static std::shared_ptr<Grid> buildGrid(Grid::GridType type, double combinedRadius, double distance,
                                           const Matrix& transform, const ElementHandle& staticElement,
                                           const ElementHandle& movingElement, double offset,
                                           const Grid::ShieldInfo& info, bool symmetric, int parallel,
                                           const QString& planeName);
    /// In the order in which they are offered.
    static std::list<Grid::GridType> getPossibleGridTypes(const ElementHandle& staticElement);

    /// Appends the points of a lattice inside a ball, mapped by the transform.
    static void buildSpherePositions(Grid::Points& positions, double radius, const Matrix& transform, double distance);
    /// A disc of the same lattice in the plane z = 0, and as many more above it as asked for.
    static Grid::Points buildLayerPositions(double radius, double distance, int parallel);
    /// Appends unit vectors, spread around the direction.
    static void buildRotations(Grid::Points& rotations, double polarStepping, double azimuthalStepping,
                               const Vector4& direction, double polarStart, double polarEnd, double azimuthalStart,
                               double azimuthalEnd);
};

} // namespace zeb::indentation
