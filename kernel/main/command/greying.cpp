/*
 * Registers one handler for both events and lets the event's id decide: `from` passes true to
 * disableCommand(), `until` passes false and lifts it again.
 */
#include "kernel/main/command/greying.h"

#include "kernel/main/event/listen.h"

namespace zeb::main {

Greying::Greying(Command& command, unsigned long from, unsigned long until)
    : m_Command(command)
    , m_From(from)
{
    listen(this, from, &Greying::follow);
    listen(this, until, &Greying::follow);
}

Greying::~Greying()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

void Greying::follow(const Event* event)
{
    m_Command.disableCommand(event->getID() == m_From);
}

} // namespace zeb::main
