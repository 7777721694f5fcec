#pragma once

#include <QString>

#include <functional>

namespace zeb::log {

/// Levels: 1000 error, 2000 warning, 3000 information, 4000 debug; 0 marks programming errors.
class Logger
{
public:
    /// Gets every warning and error with its channel, which may be null, on the thread that logs.
    using Listener = std::function<void(int level, const char* channel, const QString& message)>;

    /// printf-like, from any thread. Names and paths are arguments, never part of the format.
    static void log(int level, const char* source, int line, const char* function, const char* channel,
                    const char* format, ...) __attribute__((format(printf, 6, 7)));

    /// Replaces the listener; an empty one ends listening.
    static void setListener(const Listener& listener);
};

} // namespace zeb::log
