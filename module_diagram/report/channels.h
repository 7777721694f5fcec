#pragma once

#include "kernel/log/logger.h"

namespace zeb::diagram::report {

// Warnings with a channel, by which a listener tells where they come from.

inline void warnInReport(const QString& text, zeb::log::Place place = zeb::log::Place())
{
    zeb::log::Logger::log({2000, "report", place}, "%s", qPrintable(text));
}

inline void warnInScript(const QString& text, zeb::log::Place place = zeb::log::Place())
{
    zeb::log::Logger::log({2000, "reportScript", place}, "%s", qPrintable(text));
}

} // namespace zeb::diagram::report
