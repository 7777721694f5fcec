#pragma once

#include "kernel/main/event/eventmanager.h"

namespace zeb::main {

/// Has an event handled by a member function of its owner, who withdraws all of them at once with
/// EventManager::unregisterAllEventFunctionsOf(this). A null sender means any.
template <class Owner>
void listen(Owner* owner, unsigned long id, void (Owner::*handler)(const Event*), const void* sender = nullptr)
{
    const auto call = [owner, handler](const Event* event) { (owner->*handler)(event); };
    EventManager::registerEventFunction(id, new EventManager::Function(call), owner, sender);
}

} // namespace zeb::main
