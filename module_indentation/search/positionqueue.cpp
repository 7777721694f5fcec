/*
 * Hands out positions under one mutex and keeps a state for each of them. A position goes from
 * Waiting to Remote or Local and ends as Complete; putBack() makes a remote one Waiting again.
 * States and lists have to change under the same lock, since m_Remote must hold exactly the
 * positions whose state is Remote. take() sleeps on m_Changed, which putBack() and the end of the
 * run notify.
 */
#include "module_indentation/search/positionqueue.h"

#include <algorithm>

namespace zeb::indentation {

// An empty queue is finished from the start, since no complete() would ever end it.
PositionQueue::PositionQueue(std::size_t count)
    : m_States(count, Waiting)
    , m_Finished(count == 0)
{
}

/// Only what was put back can have been refused.
std::optional<PositionQueue::Position> PositionQueue::takeWaiting(const std::set<Position>& refused, State state)
{
    std::optional<Position> taken;
    const auto back = std::find_if(m_PutBack.begin(), m_PutBack.end(),
                                   [&refused](Position position) { return refused.count(position) == 0; });
    // Positions that were never taken go before those put back.
    if (m_Next < m_States.size()) {
        taken = m_Next++;
    } else if (back != m_PutBack.end()) {
        taken = *back;
        m_PutBack.erase(back);
    }
    if (taken)
        m_States[*taken] = state;
    return taken;
}

std::optional<PositionQueue::Position> PositionQueue::take(const std::set<Position>& refused,
                                                           std::chrono::milliseconds patience)
{
    std::unique_lock lock(m_Mutex);
    std::optional<Position> taken;
    // The test itself takes the position, so no other worker can get it between waking and taking.
    // Once the run has ended, m_Finished keeps it from taking anything.
    m_Changed.wait_for(lock, patience, [&] { return m_Finished || (taken = takeWaiting(refused, Remote)); });
    if (taken)
        m_Remote.push_back(*taken);
    return taken;
}

std::optional<PositionQueue::Position> PositionQueue::takeOrShare()
{
    const std::lock_guard lock(m_Mutex);
    if (m_Finished)
        return std::nullopt;
    std::optional<Position> taken = takeWaiting({}, Local);
    // If 4 and then 7 went to remote workers, the local one gets 4. Its state is Local from here
    // on, so a later putBack(4) does nothing, and an answer counts as complete here whoever sends
    // it.
    if (!taken && !m_Remote.empty()) {
        taken = m_Remote.front();
        m_Remote.pop_front();
        m_States[*taken] = Local;
    }
    return taken;
}

bool PositionQueue::complete(Position position)
{
    const std::lock_guard lock(m_Mutex);
    // After finish() late answers are refused too, so the counts no longer change.
    if (m_Finished || m_States[position] == Complete)
        return false;
    if (m_States[position] == Remote)
        m_Remote.erase(std::find(m_Remote.begin(), m_Remote.end(), position));
    m_CompleteHere += m_States[position] == Local;
    m_States[position] = Complete;
    m_Finished = ++m_Complete == m_States.size();
    if (m_Finished)
        m_Changed.notify_all();
    return true;
}

void PositionQueue::putBack(Position position)
{
    const std::lock_guard lock(m_Mutex);
    if (m_States[position] != Remote)
        return;
    m_Remote.erase(std::find(m_Remote.begin(), m_Remote.end(), position));
    m_States[position] = Waiting;
    m_PutBack.push_back(position);
    // All, since the one that wakes first may have refused it.
    m_Changed.notify_all();
}

void PositionQueue::finish()
{
    const std::lock_guard lock(m_Mutex);
    m_Finished = true;
    m_Changed.notify_all();
}

bool PositionQueue::isComplete(Position position) const
{
    const std::lock_guard lock(m_Mutex);
    return m_States[position] == Complete;
}

std::size_t PositionQueue::countWaiting() const
{
    const std::lock_guard lock(m_Mutex);
    // With 10 positions, 6 of them taken once and 1 put back, 10 - 6 + 1 = 5 wait.
    return m_States.size() - m_Next + m_PutBack.size();
}

std::size_t PositionQueue::countComplete() const
{
    const std::lock_guard lock(m_Mutex);
    return m_Complete;
}

std::size_t PositionQueue::countCompleteHere() const
{
    const std::lock_guard lock(m_Mutex);
    return m_CompleteHere;
}

} // namespace zeb::indentation
