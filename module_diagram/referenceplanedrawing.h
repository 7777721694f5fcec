#pragma once

#include "kernel/math/vector4.h"

#include <QColor>

#include <vector>

namespace zeb::scene::diagram {

class SceneReferencePlane;

/// A line from the plane's base, in the axes of the scene.
struct Ray
{
    zeb::math::Vector4 end;
    QColor color;
};

/// What the plane's switches ask for of the visible fitting planes, then of the regions of the current step. These are
/// left out while groups are being deleted.
std::vector<Ray> collectNormals(const SceneReferencePlane& plane);

/// Draws the plane's grid and axes, and what collectNormals() finds. OpenGL stands in the plane's frame, and is left as
/// it was.
void drawReferencePlane(const SceneReferencePlane& plane);

} // namespace zeb::scene::diagram
