#include "module_indentation/search/rounds.h"

#include "mesh/parallel.h"

#include <chrono>

namespace parallel = zeb::mesh::parallel;

namespace zeb::indentation {

namespace {

using Clock = std::chrono::steady_clock;

// In seconds. At the end of a round all wait for the slowest, which on a busy machine can take long.
constexpr double RoundTime = 0.2;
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
    for (takePortions(); !m_Portions.empty() && !m_Hooks.isStopped(); takePortions()) {
        const auto start = Clock::now();
        parallel::run(m_Portions.size() + 1, [&](std::size_t i) {
            if (i == 0)
                return report();
            if (m_Hooks.isStopped() || (i > 1 && secondsSince(start) > LongestRound))
                return;
            Portion& portion = m_Portions[i - 1];
            portion.found = tryOut(portion.open->position, portion.first, portion.last);
            portion.isDone = true;
        });
        gather(secondsSince(start));
        m_Hooks.paused(getPartDone());
    }
    // Where a stopped run has begun, what it has found is kept.
    for (const Open& open : m_Open)
        open.left < m_AtPosition ? close(open) : m_Hooks.dropped(open.position);
}

void Rounds::takePortions()
{
    dropWhatOthersHaveDone();
    std::size_t size = 0;
    for (const Portion& portion : m_Portions)
        size += portion.last - portion.first;
    while (size < m_RoundSize) {
        if (m_Open.empty() || m_Next == m_AtPosition) {
            const std::optional<PositionQueue::Position> position = m_Queue.takeOrShare();
            if (!position)
                return;
            m_Open.push_back({*position, m_AtPosition});
            m_Started.push_back(*position);
            m_Next = 0;
        }
        const std::size_t first = std::exchange(m_Next, std::min(m_Next + m_PortionSize, m_AtPosition));
        m_Portions.push_back({&m_Open.back(), first, m_Next});
        size += m_Next - first;
    }
}

void Rounds::dropWhatOthersHaveDone()
{
    for (Open& open : m_Open)
        if (open.left > 0 && m_Queue.isComplete(open.position))
            open.left = 0;
    if (!m_Open.empty() && m_Open.back().left == 0)
        m_Next = m_AtPosition;
    const auto isDropped = [](const Portion& portion) { return portion.open->left == 0; };
    m_Portions.erase(std::remove_if(m_Portions.begin(), m_Portions.end(), isDropped), m_Portions.end());
}

double Rounds::getPartDone() const
{
    double done = double(m_Queue.countComplete());
    for (const Open& open : m_Open)
        done += 1 - double(open.left) / double(m_AtPosition);
    // Others may have done some of the open ones.
    return std::min(1.0, done / double(m_Queue.count()));
}

/// One position can have more findings than the memory holds.
void Rounds::addTo(std::vector<Finding>& found, const std::vector<Finding>& more) const
{
    found.insert(found.end(), more.begin(), more.end());
    const std::optional<std::size_t> limit = m_Findings.getLimit();
    if (!limit || found.size() < 2 * *limit + LargestPortion)
        return;
    Findings best(limit);
    best.add(found);
    found = best.inOrder();
}

/// Leaves the portions that are not done, and chooses the sizes for the next round.
void Rounds::gather(double seconds)
{
    std::size_t tried = 0;
    for (Portion& portion : m_Portions) {
        if (!portion.isDone)
            continue;
        addTo(portion.open->found, portion.found);
        portion.open->left -= portion.last - portion.first;
        tried += portion.last - portion.first;
    }
    const auto isDone = [](const Portion& portion) { return portion.isDone; };
    m_Portions.erase(std::remove_if(m_Portions.begin(), m_Portions.end(), isDone), m_Portions.end());

    const double speed = double(tried) / std::max(seconds, 1e-9);
    const auto sizeFor = [](double count, std::size_t least, std::size_t most) {
        return std::size_t(std::clamp(count, double(least), double(most)));
    };
    m_RoundSize = sizeFor(speed * RoundTime, parallel::threadCount(), LargestRound);
    m_PortionSize = sizeFor(speed / parallel::threadCount() * PortionTime, 1, LargestPortion);
}

/// Tells of the positions that the round before has completed, and of those that the present one has begun.
void Rounds::report()
{
    for (; !m_Open.empty() && m_Open.front().left == 0; m_Open.pop_front())
        close(m_Open.front());
    for (const PositionQueue::Position position : m_Started)
        m_Hooks.started(position);
    m_Started.clear();
}

void Rounds::close(const Open& open)
{
    if (!m_Queue.complete(open.position))
        return;
    m_Findings.add(open.found);
    m_Hooks.finished(open.position);
}

} // namespace zeb::indentation
