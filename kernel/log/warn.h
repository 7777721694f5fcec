#pragma once

#include "kernel/log/logger.h"

namespace zeb::log {

/// Logs the warnings of one source file with the caller's function and line. It takes finished
/// texts, so names and paths in them are never taken for a format.
///
///     constexpr zeb::log::Warner warn("commands/addchild.cpp");
class Warner
{
public:
    explicit constexpr Warner(const char* source)
        : m_Source(source)
    {
    }

    void operator()(const QString& text, const char* function = __builtin_FUNCTION(), int line = __builtin_LINE()) const
    {
        Logger::log(2000, m_Source, line, function, nullptr, "%s", text.toLocal8Bit().constData());
    }

private:
    const char* m_Source;
};

} // namespace zeb::log
