/*
 * Passes warnings to the logger under a fixed source and channel.
 */
#pragma once

#include "kernel/log/logger.h"

namespace zeb::diagram::report {

/// A zeb::log::Warner whose warnings go to a channel.
class ChannelWarner
{
public:
    // Only the pointers are kept, so both texts must outlive the warner, as literals do.
    explicit constexpr ChannelWarner(const char* source, const char* channel = "report")
        : m_Source(source)
        , m_Channel(channel)
    {
    }

    // The defaults are worked out where the call stands, so they name the caller.
    void operator()(const QString& text, const char* function = __builtin_FUNCTION(), int line = __builtin_LINE()) const
    {
        zeb::log::Logger::log(2000, m_Source, line, function, m_Channel, "%s", qPrintable(text));
    }

private:
    const char* m_Source;
    const char* m_Channel;
};

} // namespace zeb::diagram::report
