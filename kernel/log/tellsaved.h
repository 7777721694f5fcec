#pragma once

#include <QString>

namespace zeb::log {

/// Says in the console where a file that the user has asked for now lies. Any thread.
void tellSaved(const QString& path);

} // namespace zeb::log
