#pragma once

#include <QString>

/// How a person starts a command: by an entry, by typing it, or with a file on the command line. Unlike a script he can
/// be asked before. On the application thread.
namespace zeb::main {

/// For commands that take more than their name tells.
class StartQuestion
{
public:
    virtual ~StartQuestion();
    /// False when the person has been asked, and stays with what he has. The arguments are as in the command string.
    virtual bool mayStart(const QString& arguments) = 0;
};

/// The answer to the command's question; true when it has none.
bool mayStartByHand(const QString& commandString);
/// Runs the command, when it may start, as Overseer::executeNativeCommand() does.
void startByHand(const QString& commandString);

} // namespace zeb::main
