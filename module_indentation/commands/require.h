#pragma once

#include "kernel/log/warn.h"

namespace zeb::commands::indentation {

/// Whether the condition holds; warns with the text when it does not.
inline bool require(bool condition, const QString& text, zeb::log::Place place = zeb::log::Place())
{
    if (!condition)
        zeb::log::warn(text, place);
    return condition;
}

} // namespace zeb::commands::indentation
