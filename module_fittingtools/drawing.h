#pragma once

#include "module_fittingtools/geometry/planeframe.h"

#include <GL/gl.h>

namespace zeb::fittingtools {

inline void turnDrawing(const Orientation& orientation)
{
    const Point& axis = orientation.axis;
    if (axis != Point())
        glRotated(orientation.degree, axis[0], axis[1], axis[2]);
}

} // namespace zeb::fittingtools
