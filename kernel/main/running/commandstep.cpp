#include "kernel/main/running/commandstep.h"

#include "kernel/main/command/command.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/command/future.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/simplecommandinterpreter.h"

namespace zeb::main {

bool CommandStep::run(const QString& commandString)
{
    bool known = false;
    bool refused = false;
    std::unique_ptr<Command> command(SimpleCommandInterpreter().interpretCommand(commandString, known, refused));
    if (!command || !known || refused)
        return false;

    Future* const future = command->getFuture();
    future->setWait(true, 16);
    Command* const outer = setPresent(command.get());
    Overseer::getCommandProcessor()->processCommand(command.get(), command->getExecutionMode());
    future->wait();
    setPresent(outer);

    const unsigned int state = future->getState();
    // The program has stopped, and the run may still use the command.
    if (!state)
        static_cast<void>(command.release());
    return state == Future::Finished;
}

/// Without the lock: the present run may itself be one that takes steps with this object, and abort them in turn.
void CommandStep::abort()
{
    std::shared_ptr<CommandProgress> present;
    {
        const std::lock_guard lock(m_Mutex);
        if (mp_Present && !mp_Present->mustFinish() && !mp_Present->isAborted())
            present = mp_Present->getProgress();
    }
    if (present)
        present->abort();
}

Command* CommandStep::setPresent(Command* command)
{
    const std::lock_guard lock(m_Mutex);
    return std::exchange(mp_Present, command);
}

} // namespace zeb::main
