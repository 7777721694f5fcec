#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

namespace zeb::indentation {

/// The positions of a run, by their places in the grid, as its workers share them. Each worker takes one at a time
/// and reports it complete or gives it back. What a remote worker still holds when nothing else is left, the local one
/// tries as well; the first complete answer counts. Any thread.
class PositionQueue
{
public:
    using Position = std::uint32_t;

    explicit PositionQueue(std::size_t count);

    /// How long a remote worker waits. The other machine, which is not to be kept from its user and from others, hangs
    /// up when it hears nothing for a minute.
    static constexpr std::chrono::milliseconds Patience{20000};

    /// For a remote worker. Waits while others hold positions that may come back. None when the run has ended or the
    /// patience, and none of those that are in `refused`.
    std::optional<Position> take(const std::set<Position>& refused = {}, std::chrono::milliseconds patience = Patience);
    /// For the local worker: without waiting, and then also what has been out longest at a remote one.
    std::optional<Position> takeOrShare();
    /// False when another worker has already reported it; then nothing of this answer may be used.
    bool complete(Position position);
    /// For a remote worker. The position comes to the end of the queue, unless it is complete by now.
    void putBack(Position position);
    /// Ends the run for all workers; also done by the last complete().
    void finish();

    bool isComplete(Position position) const;
    std::size_t count() const { return m_States.size(); }
    /// Those that no worker has.
    std::size_t countWaiting() const;
    std::size_t countComplete() const;
    /// Those among the complete ones that the local worker had taken.
    std::size_t countCompleteHere() const;

private:
    enum State : std::uint8_t { Waiting, Remote, Local, Complete };

    std::optional<Position> takeWaiting(const std::set<Position>& refused, State state);

    mutable std::mutex m_Mutex;
    std::condition_variable m_Changed;
    std::vector<State> m_States;
    /// All before it have been taken once.
    Position m_Next = 0;
    std::deque<Position> m_PutBack;
    /// At remote workers, and not at the local one: the oldest first.
    std::deque<Position> m_Remote;
    std::size_t m_Complete = 0;
    std::size_t m_CompleteHere = 0;
    bool m_Finished;
};

} // namespace zeb::indentation
