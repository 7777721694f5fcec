#pragma once

#include "kernel/log/warn.h"
#include "kernel/main/running/macrorecorder.h"

namespace zeb::commands::trajectory {

/// For a command that has changed nothing, and says so in the log: a macro that is being recorded loses its line, which
/// would only be refused once more.
inline void refuseWithWarning(const QString& text, zeb::log::Place place = zeb::log::Place())
{
    zeb::log::warn(text, place);
    zeb::main::MacroRecorder::Run::leaveOut();
}

} // namespace zeb::commands::trajectory
