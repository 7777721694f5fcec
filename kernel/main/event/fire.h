#pragma once

#include "kernel/main/event/eventmanager.h"

namespace zeb::main {

/// Returns after the last listener has returned. Data and sender may be used during the call only.
inline void fire(unsigned long id, const void* data = nullptr, const void* sender = nullptr)
{
    EventManager::fireEvent(Event(id, data, sender));
}

} // namespace zeb::main
