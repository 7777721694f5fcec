#pragma once

namespace zeb::fittingtools {

/// The places of a grid's lines along one axis. The lines across them reach from `first` to `end`.
struct GridLines
{
    double at(int line) const { return first + line * step; }

    double first = 0;
    double step = 0;
    int count = 0;
    double end = 0;
};

/// From the minimum on, and before an end at the first multiple of the step that covers the maximum. With a closing
/// line at the end they are 2,000 at most, for which the step is widened. None for values that are not finite.
GridLines coverExtent(double minimum, double maximum, double step);

/// From -1000 to 1000; of more than 2,001 lines those nearest to 0.
GridLines surroundOrigin(double step);

} // namespace zeb::fittingtools
