#pragma once

#include "kernel/util/guarded.h"

#include <QHostAddress>
#include <QString>

#include <atomic>
#include <chrono>
#include <deque>

namespace zeb::indentation {

/// Keeps programs on other machines from being a burden to the user, whatever they send. Any thread.
class Reception
{
public:
    static Reception& getInstance();

    /// For as long as it lives, one of a limited number of callers.
    class Place
    {
    public:
        Place(std::atomic<int>& taken, int most)
            : m_Taken(taken)
            , m_IsFree(++taken <= most)
        {
        }
        ~Place() { --m_Taken; }
        Place(const Place&) = delete;
        Place& operator=(const Place&) = delete;

        /// False when all places are taken.
        explicit operator bool() const { return m_IsFree; }

    private:
        std::atomic<int>& m_Taken;
        const bool m_IsFree;
    };
    /// For a caller that has not said yet what it wants.
    Place enter() { return {m_Callers, MostCallers}; }
    /// For one job at a time, from its project on.
    Place takeTurn() { return {m_Jobs, 1}; }
    bool isTurnTaken() const { return m_Jobs > 0; }

    /// The user does not want to be disturbed: for some minutes no caller is let in.
    void close();
    bool isClosed() const;
    /// A sender that has drawn out its job is not let in for some minutes, so that others are.
    void turnAway(const QHostAddress& sender) { m_Slow = Slow{sender, Clock::now()}; }
    bool isTurnedAway(const QHostAddress& sender) const;
    /// Forgets what was before, since the user has set the network anew.
    void reopen();

    /// Warns the user, but now and then only: a caller that errs again and again must not fill the console. The log has
    /// it all. What a caller has sent may be part of the text, and stays short and on its line.
    void complain(const QString& text);

private:
    using Clock = std::chrono::steady_clock;
    struct Slow
    {
        QHostAddress sender;
        Clock::time_point since;
    };

    /// Each has a thread and a descriptor.
    static constexpr int MostCallers = 16;

    Reception() = default;
    bool mayWarn();

    std::atomic<int> m_Callers{0};
    std::atomic<int> m_Jobs{0};
    zeb::util::Guarded<Clock::time_point> m_ClosedUntil;
    zeb::util::Guarded<Slow> m_Slow;
    zeb::util::Guarded<std::deque<Clock::time_point>> m_Warnings;
};

} // namespace zeb::indentation
