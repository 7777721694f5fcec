#pragma once

#include <QStringList>

namespace zeb::main {

class Command;
class ParameterSet;

/// Runs a command as a user action with one of its sets, which gets these texts. False, and nothing
/// has changed, while the command is still busy.
bool runWithSet(Command* command, const ParameterSet& set, const QStringList& texts, int mode);

} // namespace zeb::main
