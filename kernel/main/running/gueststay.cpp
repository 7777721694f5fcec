#include "kernel/main/running/gueststay.h"

#include "kernel/main/command/commandprogress.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/window/commandrows.h"

#include <atomic>

namespace zeb::main {

namespace {

/// In milliseconds.
constexpr int Patience = 2000;

// Changed under the mutex of the wait points.
std::atomic<const GuestCommand*> g_Guest{nullptr};
int g_UserRuns = 0;

bool isFree()
{
    return !g_Guest && g_UserRuns == 0;
}

} // namespace

GuestStay::GuestStay(GuestCommand& guest)
    : m_Guest(guest)
{
    WaitPoint::waitFor([&guest] { return guest.isAborted() || isFree(); }, Patience);
    WaitPoint::change([&] {
        m_HasBegun = !guest.isAborted() && isFree();
        if (m_HasBegun)
            g_Guest = &guest;
    });
    if (m_HasBegun)
        CommandRows::add(guest.getProgress());
}

GuestStay::~GuestStay()
{
    if (!m_HasBegun)
        return;
    CommandRows::remove(m_Guest.getProgress().get());
    WaitPoint::change([] { g_Guest = nullptr; });
}

bool GuestStay::isPossible()
{
    bool isPossible = false;
    WaitPoint::change([&isPossible] { isPossible = isFree(); });
    return isPossible;
}

bool GuestStay::isInside()
{
    const GuestCommand* const guest = g_Guest;
    return guest && Activity::isInside(Activity::CommandRun, guest);
}

void GuestStay::userRunBegins()
{
    ++g_UserRuns;
}

void GuestStay::userRunEnds()
{
    --g_UserRuns;
}

void GuestStay::makeWayFor(const Command& command)
{
    if (!g_Guest || command.isInternal() || dynamic_cast<const GuestCommand*>(&command))
        return;
    const Activity::Handle activity = Activity::current();
    const auto isInTheWay = [&activity] { return g_Guest && !activity->isPartOf(Activity::CommandRun, g_Guest); };
    std::shared_ptr<CommandProgress> ofGuest;
    WaitPoint::change([&] {
        if (isInTheWay())
            ofGuest = g_Guest.load()->getProgress();
    });
    if (!ofGuest)
        return;
    ofGuest->abort();
    WaitPoint::waitFor([&isInTheWay] { return !isInTheWay(); });
}

} // namespace zeb::main
