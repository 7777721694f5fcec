#pragma once

namespace zeb::log {

/// Levels: 1000 error, 2000 warning, 3000 information, 4000 debug; 0 marks programming errors.
class Logger
{
public:
    /// printf-like, from any thread. Names and paths are arguments, never part of the format.
    static void log(int level, const char* source, int line, const char* function, const char* channel,
                    const char* format, ...) __attribute__((format(printf, 6, 7)));
};

} // namespace zeb::log
