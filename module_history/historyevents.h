#pragma once

#include "kernel/events/eventhandler.h"

/// Numbers of the events of the group "History". Data and sender may be used during the call only.
namespace zeb::events {

/// The savepoint, now in the list.
inline const unsigned long SAVEPOINT_NEW = EventHandler::addEvent("History", "SAVEPOINT_NEW");
/// The savepoint that left the list.
inline const unsigned long SAVEPOINT_REMOVE = EventHandler::addEvent("History", "SAVEPOINT_REMOVE");
/// The savepoint, which the user has renamed.
inline const unsigned long SAVEPOINT_RENAMED = EventHandler::addEvent("History", "SAVEPOINT_RENAMED");
/// A QSet<QString> with the types to restore, or null for all; sent by the savepoint.
inline const unsigned long SAVEPOINT_RESTORE = EventHandler::addEvent("History", "SAVEPOINT_RESTORE");
/// The same, once all have restored their part.
inline const unsigned long SAVEPOINT_RESTORED = EventHandler::addEvent("History", "SAVEPOINT_RESTORED");

} // namespace zeb::events
