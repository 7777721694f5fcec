/*
 * Works out where grid lines go for a given step, and limits their number when the step is small.
 * One function covers an extent by widening the step; the other keeps the step and shortens the
 * reach around 0.
 */
#include "module_fittingtools/geometry/gridlines.h"

#include <cmath>

namespace zeb::fittingtools {

GridLines coverExtent(double minimum, double maximum, double step)
{
    constexpr int MostCells = 1999;
    const double end = std::ceil(maximum / step) * step;
    const double span = end - minimum;
    if (!std::isfinite(span) || span <= 0)
        return {};
    // From 0.5 to 9.2 with step 2, the end is 10 and the span 9.5, so 5 cells: lines at 0.5, 2.5,
    // 4.5, 6.5 and 8.5.
    const double cells = std::ceil(span / step);
    if (cells > MostCells)
        return {minimum, span / MostCells, MostCells, end};
    return {minimum, step, int(cells), end};
}

GridLines surroundOrigin(double step)
{
    constexpr double Reach = 1000;
    constexpr int MostCellsASide = 1000;
    if (!std::isnormal(step))
        return {};
    const double cells = std::floor(2 * Reach / step);
    if (cells <= 2 * MostCellsASide)
        return {-Reach, step, int(cells) + 1, Reach};
    // The line nearest to 0 among those counted from -1000, so that the shorter grid keeps their
    // places. For a step of 0.3 it is at about -0.1.
    const double middle = std::remainder(-Reach, step);
    return {middle - MostCellsASide * step, step, 2 * MostCellsASide + 1, middle + MostCellsASide * step};
}

} // namespace zeb::fittingtools
