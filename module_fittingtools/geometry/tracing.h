#pragma once

#include "module_fittingtools/geometry/section.h"

#include <array>

namespace zeb::fittingtools {

/// The two ways along a section, from its point nearest to `from` to that nearest to `to`.
///
/// A line goes on to the nearest point that neither line has used; it does not follow the faces. It ends early
/// where that point is farther away than the tolerance and its faces are not next to those of the last one.
/// Each step tells its percentage to goOn(), and the lines end where that returns false.
std::array<Polyline, 2> traceLines(const Section& section, const Point& from, const Point& to, double tolerance,
                                   const std::function<bool(int)>& goOn);

double getLineLength(const Polyline& line);

} // namespace zeb::fittingtools
