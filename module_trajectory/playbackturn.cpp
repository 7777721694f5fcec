/*
 * Lets one command at a time play: a turn claims the shared pointer if it is null, and
 * stopPlayback aborts the command it names.
 */
#include "module_trajectory/playbackturn.h"

#include "kernel/main/command/command.h"
#include "kernel/util/guarded.h"

using zeb::main::Command;

namespace zeb::trajectory {

namespace {

zeb::util::Guarded<Command*> g_Running;

bool takeTurn(Command& command)
{
    return g_Running.with([&command](Command*& running) {
        if (!running)
            running = &command;
        return running == &command;
    });
}

} // namespace

PlaybackTurn::PlaybackTurn(Command& command)
    : m_IsHeld(takeTurn(command))
{
}

PlaybackTurn::~PlaybackTurn()
{
    if (m_IsHeld)
        g_Running = nullptr;
}

void stopPlayback()
{
    // Aborting under the lock keeps the turn from being given up meanwhile.
    g_Running.with([](Command* running) {
        if (running)
            running->abort();
    });
}

} // namespace zeb::trajectory
