#include "kernel/main/running/stateplace.h"

#include "kernel/main/running/gueststay.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"

#include <list>

namespace zeb::main {

namespace {

/// Guarded by the mutex of the wait points. Never destroyed: threads may outlast the static objects.
struct Order
{
    std::list<const StatePlace*> places;
    quint64 lastNumber = 0;
    int questions = 0;
};

Order& order()
{
    static auto& instance = *new Order;
    return instance;
}

} // namespace

StateCommand::~StateCommand() = default;

StatePlace::StatePlace(const Command& run)
    : m_Run(run)
{
    WaitPoint::change([this] {
        m_Number = ++order().lastNumber;
        order().places.push_back(this);
    });
}

StatePlace::~StatePlace()
{
    WaitPoint::change([this] { order().places.remove(this); });
}

std::function<bool()> StatePlace::makeCondition()
{
    // The user's runs have their places, and wait for the guest to leave.
    if (GuestStay::isInside())
        return [] { return true; };
    quint64 last = 0;
    WaitPoint::change([&last] { last = order().lastNumber; });
    return [activity = Activity::current(), last] {
        if (order().questions > 0 || order().places.empty())
            return true;
        const StatePlace& next = *order().places.front();
        return next.m_Number > last || (activity && activity->isPartOf(Activity::CommandRun, &next.m_Run));
    };
}

StatePlace::Question::Question()
{
    WaitPoint::change([] { ++order().questions; });
}

StatePlace::Question::~Question()
{
    WaitPoint::change([] { --order().questions; });
}

} // namespace zeb::main
