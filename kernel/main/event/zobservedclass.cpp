/*
 * Keeps a mutex-guarded list of observers and informs them one after another from a copy, without
 * holding the lock. The list lives in a shared block that a running call holds on to, so the
 * observed object may be deleted during an update.
 */
#include "kernel/main/event/zobservedclass.h"

#include "kernel/main/event/zobserver.h"
#include "kernel/main/threads/delivery.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace zeb::util {

using zeb::main::Delivery;

struct ZObservedClass::Private
{
    std::mutex mutex;
    std::vector<ZObserver*> observers;

    bool contains(ZObserver* observer)
    {
        const std::lock_guard lock(mutex);
        return std::find(observers.begin(), observers.end(), observer) != observers.end();
    }
};

ZObservedClass::ZObservedClass()
    : mp_Observers(std::make_shared<Private>())
{
}

ZObservedClass::~ZObservedClass()
{
    // An observer may drop the last handle while others still wait for their turn.
    const std::lock_guard lock(mp_Observers->mutex);
    // A running informObservers() then finds nobody attached and skips the rest of its snapshot.
    mp_Observers->observers.clear();
}

void ZObservedClass::attachObserver(ZObserver* observer)
{
    const std::lock_guard lock(mp_Observers->mutex);
    auto& observers = mp_Observers->observers;
    // An observer that attaches twice is informed once, and one detach removes it.
    if (std::find(observers.begin(), observers.end(), observer) == observers.end())
        observers.push_back(observer);
}

void ZObservedClass::detachObserver(ZObserver* observer)
{
    // The observer may drop the last handle to this object before its update ends.
    const std::shared_ptr<Private> keep = mp_Observers;
    {
        const std::lock_guard lock(keep->mutex);
        auto& observers = keep->observers;
        observers.erase(std::remove(observers.begin(), observers.end(), observer), observers.end());
    }
    // Waits after the lock is released, because the update that it waits for may need the lock.
    Delivery::waitForEnd(observer, keep.get());
}

void ZObservedClass::informObservers(void* data)
{
    const std::shared_ptr<Private> keep = mp_Observers;
    std::vector<ZObserver*> snapshot;
    {
        const std::lock_guard lock(keep->mutex);
        snapshot = keep->observers;
    }
    for (ZObserver* observer : snapshot) {
        // Begins before the check, so that a detach on another thread is either noticed by the
        // check or waits for this update.
        const Delivery delivery(observer, keep.get());
        if (keep->contains(observer))
            observer->update(data, this);
    }
}

bool ZObservedClass::isAttached(ZObserver* observer)
{
    return mp_Observers->contains(observer);
}

} // namespace zeb::util
