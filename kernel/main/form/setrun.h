#pragma once

namespace zeb::main {

class Command;
class ParameterSet;

/// Runs a command as a user action with what the user has entered into the panel of one of its sets.
/// False, and nothing has changed, when a text does not convert or the command is still busy.
bool runWithSet(Command* command, ParameterSet& set, int mode);

} // namespace zeb::main
