#include "kernel/main/running/eventanswer.h"

#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"

namespace zeb::main {

namespace {

/// Lives on the heap until the command ends: the waiter may go on before update() has returned.
class ReleasingObserver : public zeb::util::ZObserver
{
public:
    ReleasingObserver(const Event* event, bool* succeeded)
        : mp_Event(event)
        , mp_Succeeded(succeeded)
    {
    }

    void update(void* state, void* observed) override
    {
        static_cast<Future*>(observed)->detachObserver(this);
        *mp_Succeeded = *static_cast<unsigned int*>(state) & Future::Finished;
        mp_Event->release();
        delete this;
    }

private:
    const Event* mp_Event;
    bool* mp_Succeeded;
};

} // namespace

bool answerEvent(const Event* event, Command* command)
{
    bool succeeded = false;
    command->getFuture()->attachObserver(new ReleasingObserver(event, &succeeded));
    Overseer::getCommandProcessor()->processCommand(command, command->getExecutionMode());
    event->wait();
    if (const auto* checked = dynamic_cast<const CheckedEvent*>(event); checked && !succeeded)
        checked->hasFailedAnswer = true;
    return succeeded;
}

} // namespace zeb::main
