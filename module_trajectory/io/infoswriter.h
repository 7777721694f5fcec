#pragma once

class QIODevice;

namespace zeb::trajectory {

class TrajectoryHandler;

/// Writes the mode and both results as the entry "trajectory/infos.xml" has them. False when that failed.
bool writeInfos(QIODevice& device, TrajectoryHandler& handler);

} // namespace zeb::trajectory
