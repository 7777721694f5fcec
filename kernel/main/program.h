#pragma once

#include "kernel/main/overseer.h"

namespace zeb::main {

class CommandLine;

/// The program with its modules, from their start to their end.
class Program
{
public:
    /// Loads and starts the modules in this folder.
    explicit Program(const QString& moduleDirectory);
    /// Ends the running commands, and then the modules.
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    /// Does what the user asked for and returns when the program shall end, with its exit status:
    /// in batch mode 1 when a file did not load or a script stopped early, 2 when something else went wrong.
    int run(const CommandLine& commandLine);

    /// Warnings, errors and refusals of all commands since the start.
    static unsigned countProblems();

private:
    Overseer m_Overseer;
};

} // namespace zeb::main
