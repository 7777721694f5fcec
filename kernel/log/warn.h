#pragma once

#include "kernel/log/logger.h"

namespace zeb::log {

// These take finished texts, so names and paths in them are never taken for a format.

inline void warn(const QString& text, Place place = Place())
{
    Logger::log({2000, nullptr, place}, "%s", text.toLocal8Bit().constData());
}

inline void inform(const QString& text, Place place = Place())
{
    Logger::log({3000, nullptr, place}, "%s", text.toLocal8Bit().constData());
}

inline void logError(const QString& text, Place place = Place())
{
    Logger::log({1000, nullptr, place}, "%s", text.toLocal8Bit().constData());
}

} // namespace zeb::log
