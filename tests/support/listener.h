#pragma once

#include "kernel/main/event/eventmanager.h"

#include <functional>

namespace zeb::test {

/// Calls a function with every such event while it lives. A null sender means any.
class Listener
{
public:
    Listener(unsigned long event, const std::function<void(const zeb::main::Event*)>& function,
             const void* sender = nullptr)
    {
        using zeb::main::EventManager;
        EventManager::registerEventFunction(event, new EventManager::Function(function), this, sender);
    }
    ~Listener() { zeb::main::EventManager::unregisterAllEventFunctionsOf(this); }
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;
};

} // namespace zeb::test
