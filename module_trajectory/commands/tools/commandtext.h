#pragma once

#include "kernel/math/matrix.h"

#include <QStringList>

/// How the path tools write numbers into command strings: with six digits.
namespace zeb::commands::trajectory {

inline QStringList listCoordinates(const double* point)
{
    return {QString::number(point[0]), QString::number(point[1]), QString::number(point[2])};
}

inline QStringList listCoordinates(const zeb::math::Matrix<double, 4, 3>& corners)
{
    return listCoordinates(&corners(0, 0)) + listCoordinates(&corners(0, 1)) + listCoordinates(&corners(0, 2));
}

inline QString buildCommand(const QString& name, const QStringList& arguments)
{
    return name + '(' + arguments.join(',') + ')';
}

} // namespace zeb::commands::trajectory
