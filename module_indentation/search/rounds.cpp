#include "module_indentation/search/rounds.h"

#include "mesh/parallel.h"

#include <chrono>

namespace parallel = zeb::mesh::parallel;

namespace zeb::indentation {

namespace {

using Clock = std::chrono::steady_clock;

// In seconds.
constexpr double RoundTime = 0.05;
/// Portions that have not begun by then wait for the next round: a part of the grid can cost far more than the last.
constexpr double LongestRound = 2 * RoundTime;
constexpr double PortionTime = 0.0002;

constexpr std::size_t LargestRound = 1 << 20;
constexpr std::size_t LargestPortion = 1 << 8;

double secondsSince(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}

} // namespace

Rounds::Open::Open(PositionQueue::Position position, std::size_t left, std::optional<std::size_t> limit)
    : position(position)
    , left(left)
    , findings(limit)
{
}

Rounds::Rounds(std::size_t placementsAtPosition, PositionQueue& queue, Findings& findings,
               const GridSearch::Hooks& hooks)
    : m_AtPosition(placementsAtPosition)
    , m_Queue(queue)
    , m_Findings(findings)
    , m_Hooks(hooks)
    , m_RoundSize(parallel::threadCount())
{
}

void Rounds::run(const TryOut& tryOut)
{
    while (!m_Hooks.isStopped()) {
        fillUp();
        if (m_Portions.empty())
            return;
        const auto start = Clock::now();
        parallel::run(m_Portions.size(), [&](std::size_t i) {
            if (i == 0 || secondsSince(start) < LongestRound)
                work(m_Portions[i], tryOut);
        });
        adapt(secondsSince(start));
        m_Hooks.paused(getPartOfNext());
    }
    // What was found is kept, also at positions that are not done.
    for (const Open& open : m_Open)
        if (open.left > 0)
            close(open);
}

void Rounds::fillUp()
{
    const auto isOver = [this](const Open& open) { return open.left == 0 || m_Queue.isComplete(open.position); };
    const auto isPortionOver = [&](const Portion& portion) { return portion.isDone || isOver(*portion.open); };
    m_Portions.erase(std::remove_if(m_Portions.begin(), m_Portions.end(), isPortionOver), m_Portions.end());
    if (!m_Open.empty() && isOver(m_Open.back()))
        m_Next = m_AtPosition;
    while (!m_Open.empty() && isOver(m_Open.front()))
        m_Open.pop_front();

    std::size_t size = 0;
    for (const Portion& portion : m_Portions)
        size += portion.size();
    while (size < m_RoundSize) {
        if (m_Open.empty() || m_Next == m_AtPosition) {
            const std::optional<PositionQueue::Position> position = m_Queue.takeOrShare();
            if (!position)
                return;
            m_Open.emplace_back(*position, m_AtPosition, m_Findings.getLimit());
            m_Next = 0;
        }
        const std::size_t first = std::exchange(m_Next, std::min(m_Next + m_PortionSize, m_AtPosition));
        m_Portions.push_back({&m_Open.back(), first, m_Next});
        size += m_Portions.back().size();
    }
}

void Rounds::work(Portion& portion, const TryOut& tryOut)
{
    Open& open = *portion.open;
    if (portion.first == 0)
        m_Hooks.started(open.position);
    open.findings.add(tryOut(open.position, portion.first, portion.last));
    portion.isDone = true;
    if ((open.left -= portion.size()) == 0)
        close(open);
}

void Rounds::close(const Open& open)
{
    if (!m_Queue.complete(open.position))
        return;
    m_Findings.add(open.findings.inOrder());
    m_Hooks.finished(open.position);
}

void Rounds::adapt(double seconds)
{
    std::size_t tried = 0;
    for (const Portion& portion : m_Portions)
        tried += portion.isDone ? portion.size() : 0;
    const double speed = double(tried) / std::max(seconds, 1e-9);
    const auto sizeFor = [](double count, std::size_t least, std::size_t most) {
        return std::size_t(std::clamp(count, double(least), double(most)));
    };
    m_RoundSize = sizeFor(speed * RoundTime, parallel::threadCount(), LargestRound);
    m_PortionSize = sizeFor(speed / parallel::threadCount() * PortionTime, 1, LargestPortion);
}

double Rounds::getPartOfNext() const
{
    const std::size_t left = m_Open.back().left;
    return left == 0 ? 0 : 1 - double(left) / double(m_AtPosition);
}

} // namespace zeb::indentation
