#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"

namespace zeb::main {

/// Greys all entries of a command from one event to another. A member of the command.
class Greying
{
public:
    Greying(Command& command, unsigned long from, unsigned long until);
    ~Greying();
    Greying(const Greying&) = delete;
    Greying& operator=(const Greying&) = delete;

private:
    void follow(const Event* event);

    Command& m_Command;
    const unsigned long m_From;
};

} // namespace zeb::main
