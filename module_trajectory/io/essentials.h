#pragma once

#include <QString>

namespace zeb::trajectory {

/// Writes faces and area of every group of every time step, in an order that lets the files of two runs be compared:
/// by step, name of the model and area. False when the file could not be written; an old one then stays.
bool writeEssentials(const QString& fileName, int firstStepNumber);

} // namespace zeb::trajectory
