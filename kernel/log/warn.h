#pragma once

#include "kernel/log/logger.h"

namespace zeb::log {

/// A warning with a finished text, in which names and paths are never taken for a format.
inline void warn(const char* source, int line, const char* function, const QString& text)
{
    Logger::log(2000, source, line, function, nullptr, "%s", text.toLocal8Bit().constData());
}

} // namespace zeb::log
