#pragma once

#include "kernel/events/eventhandler.h"

/// Numbers of the events of the group "Grab".
namespace zeb::events {

/// Reserved: nothing fires it.
inline const unsigned long PICTURE_GRABBED = EventHandler::addEvent("Grab", "PICTURE_GRABBED");

} // namespace zeb::events
