#pragma once

#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/math/matrix.h"

#include <QStringList>

/// How the path tools write command strings.
namespace zeb::commands::trajectory {

inline QStringList listCoordinates(const double* point)
{
    using zeb::util::exactArgument;
    return {exactArgument(point[0]), exactArgument(point[1]), exactArgument(point[2])};
}

inline QStringList listCoordinates(const zeb::math::Matrix<double, 4, 3>& corners)
{
    return listCoordinates(&corners(0, 0)) + listCoordinates(&corners(0, 1)) + listCoordinates(&corners(0, 2));
}

inline QString buildCommand(const QString& name, const QStringList& arguments)
{
    return name + '(' + arguments.join(',') + ')';
}

/// Chooses a step of the path of that mode.
inline QString writeShowPathStep(int mode, unsigned long step)
{
    return buildCommand("showpathstep", {QString::number(mode + 1), QString::number(step)});
}

} // namespace zeb::commands::trajectory
