#pragma once

#include "kernel/main/event/event.h"

#include <boost/function.hpp>

namespace zeb::main {

/// Delivers events to the functions registered for them, on the thread that fires.
/// Owners and senders are compared as addresses.
class EventManager
{
public:
    typedef boost::function<void(const Event*)> Function;

    static EventManager* getInstance();

    /// Returns after the last function has returned. No lock is held while one runs.
    static void fireEvent(const Event& event);

    /// Keeps the heap object until its last registration is gone. A null sender means any.
    static void registerEventFunction(unsigned long id, Function* function, const void* owner, const void* sender);
    /// Withdraws exactly the registration with this sender filter; null is the one without.
    static void unregisterEventFunction(unsigned long id, const void* owner, const void* sender);
    /// Returns only when none of the owner's functions runs on another thread, unless the caller
    /// is itself part of that delivery.
    static void unregisterAllEventFunctionsOf(const void* owner);
    /// Withdraws every function with this sender filter; objects call it when they die.
    static void unregisterAllListenTo(const void* sender);
    static bool isRegisteredFor(unsigned long id, const void* owner, const void* sender = nullptr);

    /// Mutes one owner for one event of one sender. A plain switch, not counted.
    static void ignoreEvent(unsigned long id, const void* owner, bool on, const void* sender);
    /// Mutes a sender for all listeners. A plain switch, not counted.
    static void ignoreAllEventsFrom(const void* sender, bool on);

    /// Whether an event is being delivered on any thread.
    static bool isEventRunning();
    /// Whether the group of this event is announced.
    static bool isEventTypeRegistered(unsigned long id);
};

} // namespace zeb::main
