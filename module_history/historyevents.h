#pragma once

#include "kernel/events/eventhandler.h"
#include "kernel/main/event/event.h"

#include <QStringList>

/// Numbers of the events of the group "History". Data and sender may be used during the call only.
namespace zeb::events {

/// The savepoint, now in the list.
inline const unsigned long SAVEPOINT_NEW = EventHandler::addEvent("History", "SAVEPOINT_NEW");
/// The savepoint that left the list.
inline const unsigned long SAVEPOINT_REMOVE = EventHandler::addEvent("History", "SAVEPOINT_REMOVE");
/// The savepoint, which has got another name.
inline const unsigned long SAVEPOINT_RENAMED = EventHandler::addEvent("History", "SAVEPOINT_RENAMED");
/// Before a person restores; a SavepointQuestion with the data and the sender of SAVEPOINT_RESTORE. On the application
/// thread.
inline const unsigned long SAVEPOINT_RESTORING = EventHandler::addEvent("History", "SAVEPOINT_RESTORING");
/// A QSet<QString> with the types to restore, or null for all; sent by the savepoint.
inline const unsigned long SAVEPOINT_RESTORE = EventHandler::addEvent("History", "SAVEPOINT_RESTORE");
/// The same, once all have restored their part.
inline const unsigned long SAVEPOINT_RESTORED = EventHandler::addEvent("History", "SAVEPOINT_RESTORED");

/// Asks every module what the user would lose.
struct SavepointQuestion : zeb::main::Event
{
    SavepointQuestion(const void* types, const void* savepoint)
        : Event(SAVEPOINT_RESTORING, types, savepoint)
    {
    }

    /// In a few words, as in "54 time steps"; an empty text stands for nothing.
    void addLoss(const QString& loss) const
    {
        if (!loss.isEmpty())
            losses << loss;
    }

    mutable QStringList losses;
};

} // namespace zeb::events
