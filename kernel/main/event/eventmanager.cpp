/*
 * Keeps one table of listeners for the process and calls them on the firing thread. fireEvent()
 * first asks lock-free counters whether anybody may listen. If so, deliver() copies the matching
 * listeners under the registry's lock, sorts them, and calls them one by one without it, fetching
 * each function just before its call so that withdrawals and mutes made meanwhile count.
 * Registering and withdrawing change the table and the counters under the same lock.
 */
#include "kernel/main/event/eventmanager.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/threads/delivery.h"

#include <boost/container/small_vector.hpp>
#include <boost/multi_index/composite_key.hpp>
#include <boost/multi_index/hashed_index.hpp>
#include <boost/multi_index/member.hpp>
#include <boost/multi_index_container.hpp>

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <set>
#include <tuple>
#include <unordered_map>

namespace zeb::main {

namespace {

using Function = EventManager::Function;

// One registration, shared by the table and the deliveries under way, which may hold it after it
// has left the table.
struct Listener
{
    unsigned long id;
    const void* owner;
    const void* sender;
    // Grows with each registration and never changes afterwards, so it can be compared without the
    // lock.
    quint64 order;
    /// Null once the listener is withdrawn.
    std::shared_ptr<Function> function;
};
using ListenerHandle = std::shared_ptr<Listener>;
using ListenerHandles = boost::container::small_vector<ListenerHandle, 8>;

namespace mi = boost::multi_index;
using ID = mi::member<Listener, unsigned long, &Listener::id>;
using Owner = mi::member<Listener, const void*, &Listener::owner>;
using Sender = mi::member<Listener, const void*, &Listener::sender>;
// These are positions in the indexed_by list below; both must keep the same order.
enum Index { ByRegistration, ByEvent, ByOwner, BySender };
using Listeners =
    mi::multi_index_container<ListenerHandle,
                              mi::indexed_by<mi::hashed_non_unique<mi::composite_key<Listener, ID, Owner, Sender>>,
                                             mi::hashed_non_unique<mi::composite_key<Listener, ID, Sender>>,
                                             mi::hashed_non_unique<Owner>, mi::hashed_non_unique<Sender>>>;

/// Counts the listeners for each event and sender filter, several of them in one cell: a zero says
/// for sure, and without a lock, that there is no listener.
std::array<std::atomic<unsigned int>, 1 << 14> s_Interest;
/// Counts them for each event alone: thousands of sender filters leave few of those cells empty.
std::array<std::atomic<unsigned int>, 1 << 12> s_InterestByID;
// Deliveries under way on all threads; an event fired from within a listener counts as one more.
std::atomic<int> s_RunningEvents;

std::atomic<unsigned int>& interestIn(unsigned long id, const void* sender)
{
    const quint64 key = (reinterpret_cast<std::uintptr_t>(sender) >> 4) + id * 0x9e3779b97f4a7c15u;
    // The product is taken modulo 2^64 and its top 64 - 50 = 14 bits pick one of the 16384 cells.
    // Filters that meet in one cell cost a needless lookup at worst.
    return s_Interest[(key * 0xff51afd7ed558ccdu) >> 50];
}

// A change of -1 wraps around in the unsigned counters and so takes one away. Each listener must
// be counted out with the same event and sender as it was counted in.
void addInterest(const Listener& listener, int change)
{
    // Events 5 and 4101 share a cell, since 4101 % 4096 = 5.
    s_InterestByID[listener.id % s_InterestByID.size()] += change;
    interestIn(listener.id, listener.sender) += change;
}

// A listener is counted under its own filter only, so both the cell for any sender and the cell
// for this sender have to be asked.
bool mayHaveListeners(unsigned long id, const void* sender)
{
    return s_InterestByID[id % s_InterestByID.size()] &&
           (interestIn(id, nullptr) || (sender && interestIn(id, sender)));
}

struct Mute
{
    const void* owner;
    unsigned long id;
    const void* sender;

    // The owner comes first, so that all mutes of one owner lie side by side; forgetMutesOf()
    // depends on it.
    bool operator<(const Mute& other) const
    {
        return std::tie(owner, id, sender) < std::tie(other.owner, other.id, other.sender);
    }
};

// One mutex guards all members. It is not recursive and free() takes it, so the last handle to a
// function must not be dropped while it is held.
class Registry
{
public:
    /// Never destroyed: destructors of static objects withdraw their functions.
    static Registry& instance()
    {
        static Registry& registry = *new Registry;
        return registry;
    }

    void add(unsigned long id, Function* function, const void* owner, const void* sender)
    {
        const std::lock_guard lock(m_Mutex);
        // The same function object under the same key is registered once; a different object under
        // that key becomes a further listener.
        const auto same = m_Listeners.get<ByRegistration>().equal_range(std::make_tuple(id, owner, sender));
        const auto isSame = [function](const ListenerHandle& listener) { return listener->function.get() == function; };
        if (std::any_of(same.first, same.second, isSame))
            return;
        const auto listener = std::make_shared<Listener>(Listener{id, owner, sender, m_Order++, share(function)});
        m_Listeners.insert(listener);
        addInterest(*listener, 1);
    }

    template <Index index, class Key>
    void withdraw(const Key& key)
    {
        // Freeing a function may run any code, so it comes after the lock.
        boost::container::small_vector<std::shared_ptr<Function>, 8> withdrawn;
        // Declared after the withdrawn functions and therefore released before they are freed. The
        // other way round, free() would lock a mutex that this thread already holds.
        const std::lock_guard lock(m_Mutex);
        auto& listeners = m_Listeners.get<index>();
        const auto range = listeners.equal_range(key);
        for (auto listener = range.first; listener != range.second; ++listener) {
            addInterest(**listener, -1);
            // Moving the function out leaves null in the shared listener, which makes a delivery
            // that already copied the handle skip it. The function is part of no index key, so it
            // may change in place.
            withdrawn.push_back(std::move((*listener)->function));
        }
        listeners.erase(range.first, range.second);
    }

    bool contains(unsigned long id, const void* owner, const void* sender)
    {
        const std::lock_guard lock(m_Mutex);
        return m_Listeners.get<ByRegistration>().count(std::make_tuple(id, owner, sender)) > 0;
    }

    /// In order of registration.
    ListenerHandles listenersTo(const Event& event)
    {
        ListenerHandles found;
        {
            const std::lock_guard lock(m_Mutex);
            // Asked once per firing: muting a sender later does not cut short a delivery that
            // already has its listeners.
            if (m_MutedSenders.count(event.getSender()))
                return found;
            append(found, event.getID(), nullptr);
            // Without this check, an event without a sender would collect the same listeners
            // twice.
            if (event.getSender())
                append(found, event.getID(), event.getSender());
        }
        // The hashed index keeps no order and there may be two lookups, so the order of
        // registration is restored here.
        std::sort(found.begin(), found.end(),
                  [](const ListenerHandle& a, const ListenerHandle& b) { return a->order < b->order; });
        return found;
    }

    /// Null when the listener was withdrawn or does not want this event.
    std::shared_ptr<Function> functionFor(const Listener& listener, const Event& event)
    {
        const std::lock_guard lock(m_Mutex);
        // Compares with the sender of the event, not with the listener's filter: a mute for the
        // null sender silences only events that have none.
        if (!m_Muted.empty() && m_Muted.count({listener.owner, listener.id, event.getSender()}))
            return nullptr;
        return listener.function;
    }

    void mute(unsigned long id, const void* owner, const void* sender, bool on)
    {
        const std::lock_guard lock(m_Mutex);
        if (on)
            m_Muted.insert({owner, id, sender});
        else
            m_Muted.erase({owner, id, sender});
    }

    void muteSender(const void* sender, bool on)
    {
        const std::lock_guard lock(m_Mutex);
        if (on)
            m_MutedSenders.insert(sender);
        else
            m_MutedSenders.erase(sender);
    }

    /// The next object at an owner's address hears everything.
    void forgetMutesOf(const void* owner)
    {
        const std::lock_guard lock(m_Mutex);
        // The smallest key that this owner can have; its mutes run from here to the first one of
        // another owner.
        const auto first = m_Muted.lower_bound({owner, 0, nullptr});
        m_Muted.erase(first, std::find_if(first, m_Muted.end(), [owner](auto& mute) { return mute.owner != owner; }));
    }

    /// The next object at a sender's address is heard by all listeners.
    void forgetMutesFor(const void* sender)
    {
        const std::lock_guard lock(m_Mutex);
        m_MutedSenders.erase(sender);
        // The sender is the last part of the order, so its mutes are scattered and the whole set
        // is walked.
        for (auto mute = m_Muted.begin(); mute != m_Muted.end();)
            mute = mute->sender == sender ? m_Muted.erase(mute) : std::next(mute);
    }

private:
    void append(ListenerHandles& found, unsigned long id, const void* sender)
    {
        const auto range = m_Listeners.get<ByEvent>().equal_range(std::make_tuple(id, sender));
        found.insert(found.end(), range.first, range.second);
    }

    /// One count for all registrations and calls of a function object.
    std::shared_ptr<Function> share(Function* function)
    {
        std::weak_ptr<Function>& known = m_Functions[function];
        std::shared_ptr<Function> shared = known.lock();
        if (!shared) {
            shared.reset(function, [this](Function* unused) { free(unused); });
            known = shared;
        }
        return shared;
    }

    // The entry goes before the memory does: once deleted, the address may return with a new
    // function, whose entry a late erase would remove. Deleting happens outside the lock, since
    // destructors of captured objects may call the registry.
    void free(Function* function)
    {
        {
            const std::lock_guard lock(m_Mutex);
            m_Functions.erase(function);
        }
        delete function;
    }

    std::mutex m_Mutex;
    Listeners m_Listeners;
    std::unordered_map<const Function*, std::weak_ptr<Function>> m_Functions;
    std::set<Mute> m_Muted;
    std::set<const void*> m_MutedSenders;
    quint64 m_Order = 0;
};

// Counts in its destructor, so that the number is right again even when a listener throws.
class RunningEvent
{
public:
    RunningEvent() { ++s_RunningEvents; }
    ~RunningEvent() { --s_RunningEvents; }
};

void deliver(const Event& event)
{
    Registry& registry = Registry::instance();
    // A snapshot: functions registered by a listener during this delivery are first called at the
    // next firing.
    const ListenerHandles listeners = registry.listenersTo(event);
    if (listeners.empty())
        return;
    const RunningEvent running;
    for (const ListenerHandle& listener : listeners) {
        // Has to exist before the function is fetched. unregisterAllEventFunctionsOf() withdraws
        // first and waits afterwards, so either the function is already null here or the wait
        // covers this delivery.
        const Delivery delivery(listener->owner);
        // This handle keeps the function object alive even if the function withdraws itself during
        // the call.
        if (const std::shared_ptr<Function> function = registry.functionFor(*listener, event))
            (*function)(&event);
    }
}

} // namespace

EventManager* EventManager::getInstance()
{
    static EventManager instance;
    return &instance;
}

void EventManager::fireEvent(const Event& event)
{
    // While this is false, a wait() by a listener takes a hold of its own; once it is true, wait()
    // looks at all holds together, as the firer needs.
    event.m_Fired.store(false, std::memory_order_relaxed);
    if (mayHaveListeners(event.m_ID, event.mp_Sender))
        deliver(event);
    event.m_Fired.store(true, std::memory_order_relaxed);
}

void EventManager::registerEventFunction(unsigned long id, Function* function, const void* owner, const void* sender)
{
    Registry::instance().add(id, function, owner, sender);
}

// Does not wait: a call that has begun on another thread may still be running on return.
void EventManager::unregisterEventFunction(unsigned long id, const void* owner, const void* sender)
{
    Registry::instance().withdraw<ByRegistration>(std::make_tuple(id, owner, sender));
}

void EventManager::unregisterAllEventFunctionsOf(const void* owner)
{
    // The order matters: with the functions withdrawn first, no new call can start while waiting.
    // The wait holds no registry lock, which a running function may need to finish.
    Registry::instance().withdraw<ByOwner>(owner);
    Registry::instance().forgetMutesOf(owner);
    Delivery::waitForEnd(owner);
}

void EventManager::unregisterAllListenTo(const void* sender)
{
    // Null is the filter of those who listen to any sender; going on would withdraw all of them.
    if (!sender)
        return;
    Registry::instance().withdraw<BySender>(sender);
    Registry::instance().forgetMutesFor(sender);
}

bool EventManager::isRegisteredFor(unsigned long id, const void* owner, const void* sender)
{
    return Registry::instance().contains(id, owner, sender);
}

void EventManager::ignoreEvent(unsigned long id, const void* owner, bool on, const void* sender)
{
    Registry::instance().mute(id, owner, sender, on);
}

void EventManager::ignoreAllEventsFrom(const void* sender, bool on)
{
    Registry::instance().muteSender(sender, on);
}

bool EventManager::isEventRunning()
{
    return s_RunningEvents > 0;
}

bool EventManager::isEventTypeRegistered(unsigned long id)
{
    return zeb::events::EventHandler::isAnnounced(id);
}

} // namespace zeb::main
