#pragma once

/// What the user is asked about the macro that is being recorded. On the application thread.
namespace zeb::main {

/// Asks for a file, and ends the recording once the macro stands there. False when it goes on.
bool saveMacro();
/// Before the program ends: whether it may. Nothing is asked while no line is recorded.
bool mayMacroGo();

} // namespace zeb::main
