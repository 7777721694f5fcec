#pragma once

#include "kernel/log/logger.h"

namespace zeb::log {

/// Logs the warnings, or the errors, of one source file with the caller's function and line. It takes
/// finished texts, so names and paths in them are never taken for a format.
///
///     constexpr zeb::log::Warner warn("commands/element/addchild.cpp");
class Warner
{
public:
    enum Level { Error = 1000, Warning = 2000 };

    explicit constexpr Warner(const char* source, Level level = Warning)
        : m_Source(source)
        , m_Level(level)
    {
    }

    void operator()(const QString& text, const char* function = __builtin_FUNCTION(), int line = __builtin_LINE()) const
    {
        Logger::log(m_Level, m_Source, line, function, nullptr, "%s", text.toLocal8Bit().constData());
    }

private:
    const char* m_Source;
    Level m_Level;
};

} // namespace zeb::log
