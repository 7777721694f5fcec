#pragma once

namespace zeb::main {

class Command;
class Event;

/// Answers an event with a command in the command's own mode and returns when it has ended; so does
/// the firer. The command is given away. False when it was aborted, refused or ended by an exception.
bool answerEvent(const Event* event, Command* command);

} // namespace zeb::main
