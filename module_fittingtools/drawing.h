#pragma once

#include "module_fittingtools/geometry/planeframe.h"

#include <QColor>

#include <GL/gl.h>

namespace zeb::fittingtools {

/// Without its alpha.
inline void setDrawingColor(const QColor& color)
{
    glColor3d(color.redF(), color.greenF(), color.blueF());
}

inline void turnDrawing(const Orientation& orientation)
{
    const Point& axis = orientation.axis;
    if (axis != Point())
        glRotated(orientation.degree, axis[0], axis[1], axis[2]);
}

} // namespace zeb::fittingtools
