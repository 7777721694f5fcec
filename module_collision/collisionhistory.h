#pragma once

#include "kernel/main/event/event.h"

namespace zeb::history {
class Savepoint;
}

namespace zeb::collision {

class Handler;

/// The savepoint type "collisions": an archive in memory with the entries that a project file has for contacts.
class CollisionHistory
{
public:
    static constexpr char Type[] = "collisions";

    explicit CollisionHistory(Handler& handler);
    ~CollisionHistory();
    CollisionHistory(const CollisionHistory&) = delete;
    CollisionHistory& operator=(const CollisionHistory&) = delete;

    /// Whether SAVEPOINT_RESTORING, SAVEPOINT_RESTORE or SAVEPOINT_RESTORED brings back contacts, and with them the
    /// step in view.
    static bool isRestoredBy(const zeb::main::Event* event);

private:
    void write(zeb::history::Savepoint* savepoint);
    void nameLosses(const zeb::main::Event* event);
    void restore(const zeb::main::Event* event);
    void restored(const zeb::main::Event* event);

    Handler& m_Handler;
};

} // namespace zeb::collision
