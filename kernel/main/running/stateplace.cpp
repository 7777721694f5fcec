#include "kernel/main/running/stateplace.h"

#include "kernel/main/running/gueststay.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/waitpoint.h"

#include <algorithm>
#include <list>

namespace zeb::main {

namespace {

/// Guarded by the mutex of the wait points. Never destroyed: threads may outlast the static objects.
struct Order
{
    std::list<const StatePlace*> places;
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
    WaitPoint::change([this] { order().places.push_back(this); });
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
    return [activity = Activity::current()] {
        const auto& places = order().places;
        const auto isOwn = [&activity](const StatePlace* place) {
            return activity && activity->isPartOf(Activity::CommandRun, &place->m_Run);
        };
        return order().questions > 0 || std::find_if(places.begin(), places.end(), isOwn) == places.begin();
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
