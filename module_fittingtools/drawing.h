/*
 * Turns what is drawn next by an orientation, given as an axis and degrees.
 */
#pragma once

#include "module_fittingtools/geometry/planeframe.h"
#include "module_scene/gl/modelview.h"

namespace zeb::fittingtools {

inline void turnDrawing(const Orientation& orientation)
{
    zeb::scene::turnAbout(toDirection(orientation.axis), orientation.degree);
}

} // namespace zeb::fittingtools
