#pragma once

#include "module_trajectory/results/stepresult.h"

#include <functional>
#include <optional>

class QIODevice;

namespace zeb::trajectory {

/// Writes the steps as lines of numbers in the user's lengths, below a header of comments. False when that failed.
template <class Step>
bool writePointFile(QIODevice& device, const ResultSnapshot<Step>& result,
                    const std::function<void(int percent)>& progress);

struct PointFile
{
    /// In scene lengths.
    std::deque<zeb::math::Vector4> points;
    /// The name of the element that has moved along them; empty where the file has none.
    QString mover;
};

/// The points of the lines that hold three numbers. Other lines are warned of, unless they are empty or comments;
/// nothing is returned when there are only such, for then it is no file of points.
std::optional<PointFile> readPointFile(QIODevice& device);

} // namespace zeb::trajectory
