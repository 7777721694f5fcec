/*
 * Registers a fixed set of events with EventHandler, under the first argument "Global", and keeps
 * the number that addEvent() returns for each. As the constants are inline, sources of one binary
 * that include this header share one variable per event, and a name is not registered again for
 * each source. The numbers are results of calls made at start-up, not literals.
 */
#pragma once

#include "kernel/events/eventhandler.h"

/// Numbers of the host's own events.
namespace zeb::events {

inline const unsigned long MACRO_STARTED = EventHandler::addEvent("Global", "MACRO_STARTED");
inline const unsigned long MACRO_STOPPED = EventHandler::addEvent("Global", "MACRO_STOPPED");
inline const unsigned long REDO_AVAILABLE = EventHandler::addEvent("Global", "REDO_AVAILABLE");
inline const unsigned long REDO_NOT_AVAILABLE = EventHandler::addEvent("Global", "REDO_NOT_AVAILABLE");
inline const unsigned long UNDO_AVAILABLE = EventHandler::addEvent("Global", "UNDO_AVAILABLE");
inline const unsigned long UNDO_NOT_AVAILABLE = EventHandler::addEvent("Global", "UNDO_NOT_AVAILABLE");
inline const unsigned long SETTINGS_CHANGED = EventHandler::addEvent("Global", "SETTINGS_CHANGED");
inline const unsigned long SETTINGS_LOCKED = EventHandler::addEvent("Global", "SETTINGS_LOCKED");
inline const unsigned long SETTINGS_UNLOCKED = EventHandler::addEvent("Global", "SETTINGS_UNLOCKED");
inline const unsigned long RESET_SETTINGS = EventHandler::addEvent("Global", "RESET_SETTINGS");
inline const unsigned long KERNEL_IS_ONLINE = EventHandler::addEvent("Global", "KERNEL_IS_ONLINE");

} // namespace zeb::events
