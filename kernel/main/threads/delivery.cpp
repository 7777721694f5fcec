#include "kernel/main/threads/delivery.h"

#include "kernel/main/threads/waitpoint.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <vector>

namespace zeb::main {

/// What runs at present, spread over several locks by receiver.
struct Delivery::Running
{
    std::mutex mutex;
    std::vector<const Delivery*> deliveries;
    int waiting = 0;

    static Running& of(const void* receiver)
    {
        static auto& all = *new std::array<Running, 64>;
        return all[reinterpret_cast<std::uintptr_t>(receiver) / 64 % all.size()];
    }

    bool isAnyoneElseAt(const void* receiver, const void* source, const Activity::Handle& caller)
    {
        const std::lock_guard lock(mutex);
        return std::any_of(deliveries.begin(), deliveries.end(), [&](const Delivery* delivery) {
            return delivery->mp_Receiver == receiver && delivery->mp_Source == source &&
                   !(caller && caller->isPartOf(Activity::Delivery, delivery));
        });
    }
};

Delivery::Delivery(const void* receiver, const void* source)
    : mp_Receiver(receiver)
    , mp_Source(source)
    , m_Activity(Activity::Delivery, this)
{
    Running& running = Running::of(receiver);
    const std::lock_guard lock(running.mutex);
    running.deliveries.push_back(this);
}

Delivery::~Delivery()
{
    Running& running = Running::of(mp_Receiver);
    bool isAwaited = false;
    {
        const std::lock_guard lock(running.mutex);
        const auto own = std::find(running.deliveries.rbegin(), running.deliveries.rend(), this);
        *own = running.deliveries.back();
        running.deliveries.pop_back();
        isAwaited = running.waiting > 0;
    }
    if (isAwaited)
        WaitPoint::recheck();
}

void Delivery::waitForEnd(const void* receiver, const void* source)
{
    Running& running = Running::of(receiver);
    const Activity::Handle caller = Activity::current();
    if (!running.isAnyoneElseAt(receiver, source, caller))
        return;

    const auto addWaiting = [&running](int change) {
        const std::lock_guard lock(running.mutex);
        running.waiting += change;
    };
    addWaiting(1);
    WaitPoint::waitFor([&] { return !running.isAnyoneElseAt(receiver, source, caller); });
    addWaiting(-1);
}

} // namespace zeb::main
