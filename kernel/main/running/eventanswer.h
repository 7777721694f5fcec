#pragma once

#include "kernel/main/event/event.h"

namespace zeb::main {

class Command;

/// An event whose firer learns whether the commands that answered it have done their work.
struct CheckedEvent : Event
{
    using Event::Event;

    /// Set by answerEvent(), or by a listener itself.
    mutable std::atomic<bool> hasFailedAnswer{false};
};

/// Answers an event with a command in the command's own mode and returns when it has ended; so does
/// the firer. The command is given away. False when it was aborted, refused or ended by an exception.
bool answerEvent(const Event* event, Command* command);

} // namespace zeb::main
