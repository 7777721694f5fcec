#pragma once

#include <QString>

#include <vector>

namespace zeb::trajectory {

/// How a walk from a free start has ended, for the one line that its user reads.
struct WalkEnding
{
    enum Kind {
        /// The start was in contact, or the path too short; the walk has said so itself.
        NotBegun,
        Arrived,
        /// Less than a step before the last vertex.
        Near,
        Stopped,
        Stuck
    };

    Kind kind = NotBegun;
    std::size_t steps = 0;
    /// "point" or "triangle".
    QString vertex;
    /// The vertex that it could not reach, and those that it has skipped. The first of a path is number 1.
    std::size_t target = 0;
    std::vector<std::size_t> leftOut;
    /// Why it is stuck, as the end of a sentence.
    QString reason;
};

/// Empty for NotBegun.
QString describe(const WalkEnding& ending);

} // namespace zeb::trajectory
