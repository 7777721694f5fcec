#pragma once

#include <QString>

namespace zeb::events {

/// Numbers of the event names, and the groups whose modules are there.
class EventHandler
{
public:
    static EventHandler* getInstance();

    /// The same number for the same pair in every library, from static initialisers too; never 0.
    static unsigned long addEvent(const QString& group, const QString& name);

    /// The module that owns the group is there, or leaves. Numbers stay valid.
    static void registerEventTypes(const QString& group);
    static void unregisterEventTypes(const QString& group);
    /// Whether the module that owns the event's group is there.
    static bool isAnnounced(unsigned long id);
};

} // namespace zeb::events
