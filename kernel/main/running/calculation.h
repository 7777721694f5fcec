#pragma once

#include "kernel/main/threads/activity.h"

#include <optional>

/// Locks of the scene and the tools only grey entries. These two keep a long calculation and the commands that
/// change or store what it works on out of each other's way. Both may wait, so they are taken with no lock held.
namespace zeb::main {

class Command;

/// Held by the command that calculates; by one at a time.
class CalculationTurn
{
public:
    /// Waits for the calculation before it, and until no barrier stands.
    explicit CalculationTurn(Command& command);
    ~CalculationTurn();
    CalculationTurn(const CalculationTurn&) = delete;
    CalculationTurn& operator=(const CalculationTurn&) = delete;

    /// False when the command was stopped while it waited.
    explicit operator bool() const { return m_Holding.has_value(); }

private:
    std::optional<Activity::Scope> m_Holding;
};

/// No calculation runs or begins while one stands, but for one that the calling thread is part of. Its constructor also
/// waits until all is stored that was to be stored before (StatePlace).
class CalculationBarrier
{
public:
    /// What becomes of a calculation that is running.
    enum Kind {
        /// It runs to its end. Not on the application thread, where no one could stop it meanwhile: there it is
        /// stopped.
        Await,
        /// It is stopped as by its button, and the console says so.
        Stop
    };

    explicit CalculationBarrier(Kind kind);
    ~CalculationBarrier();
    CalculationBarrier(const CalculationBarrier&) = delete;
    CalculationBarrier& operator=(const CalculationBarrier&) = delete;

    /// For what moves models without being a calculation, and can rest meanwhile. A WaitPoint may ask it.
    static bool isAnyStanding();

private:
    /// Held by what changes the scene, so that a barrier within it waits for nothing more.
    std::optional<Activity::Scope> m_Change;
};

} // namespace zeb::main
