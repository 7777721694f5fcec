#pragma once

#include <QColor>

namespace zeb::scene {

// Shapes for elements that are no meshes, drawn in their own frame. Those without a colour take the current one.

/// Sphere of radius 1 with a few flat sides.
void drawUnitSphere();
/// Meridians and parallels.
void drawWireSphere(double radius, int slices, int stacks);
/// The plane z = 0 as a grid, with a line along its normal.
void drawPlane(const QColor& color, const QColor& normalColor);

} // namespace zeb::scene
