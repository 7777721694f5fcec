#pragma once

#include <QString>

#include <optional>

namespace zeb::commands::collision {

/// Runs the command as an action of the user. No name means all models, no step means all steps. False when the file
/// could not be written. Application thread.
bool exportCollisionData(const QString& file, const QString& modelName, std::optional<unsigned long> step,
                         bool forExcel);

} // namespace zeb::commands::collision
