#pragma once

#include "kernel/main/command/command.h"

namespace zeb::main {

/// Works for another machine. Until a stay of it begins, it has no row, and no command waits for it.
class GuestCommand : public Command
{
public:
    using Command::Command;
};

/// The time in which a guest has the scene and the settings for itself.
///
/// It begins only while no command of the user runs. Whatever he starts from then on stops the guest, and waits until
/// the stay is over: it finds the program as the guest leaves it.
class GuestStay
{
public:
    /// Gives commands that are about to end a moment for it.
    explicit GuestStay(GuestCommand& guest);
    ~GuestStay();
    GuestStay(const GuestStay&) = delete;
    GuestStay& operator=(const GuestStay&) = delete;

    /// False when the user is at work, or another guest is there. Nothing of the user's may be touched then.
    explicit operator bool() const { return m_HasBegun; }

    /// Whether one could begin now.
    static bool isPossible();
    /// Whether the calling thread works for a guest during its stay. It opens no window then.
    static bool isInside();

private:
    friend class CommandProcessor;

    // With the mutex of the wait points held.
    static void userRunBegins();
    static void userRunEnds();
    /// Returns when no guest is in the way of this run, which has begun.
    static void makeWayFor(const Command& command);

    GuestCommand& m_Guest;
    bool m_HasBegun = false;
};

} // namespace zeb::main
