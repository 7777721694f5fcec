#pragma once

#include <QString>

namespace zeb::events {

/// Numbers of the event names, and the groups whose modules are there.
class EventHandler
{
public:
    static EventHandler* getInstance();

    /// The same number for the same pair in every library, from static initialisers too.
    static unsigned long addEvent(const QString& group, const QString& name);

    /// The module that owns the group is there, or leaves. Numbers stay valid.
    static void registerEventTypes(const QString& group);
    static void unregisterEventTypes(const QString& group);
};

} // namespace zeb::events
