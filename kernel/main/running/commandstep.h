#pragma once

#include <QString>

#include <mutex>

namespace zeb::main {

class Command;

/// Runs command strings one after the other, each in the command's own mode.
class CommandStep
{
public:
    /// Returns after the end of the run; false when it was refused, aborted or failed.
    bool run(const QString& commandString);
    /// Aborts the present run, unless that must finish; from any thread.
    void abort();

private:
    Command* setPresent(Command* command);

    std::mutex m_Mutex;
    Command* mp_Present = nullptr;
};

} // namespace zeb::main
