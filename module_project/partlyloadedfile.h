#pragma once

#include <QString>

/// The project file that holds more than could be loaded of it. Saving over it would lose the rest for good. Any
/// thread.
namespace zeb::project {

/// Empty when there is none.
QString getPartlyLoadedFile();
void setPartlyLoadedFile(const QString& path);
/// Whether the path leads to that file, however it is spelled.
bool isPartlyLoadedFile(const QString& path);
/// Why that file stays as it is, and what to do.
QString explainPartlyLoadedFile();

} // namespace zeb::project
