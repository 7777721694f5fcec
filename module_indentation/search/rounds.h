#pragma once

#include "module_indentation/search/gridsearch.h"

#include <atomic>

namespace zeb::indentation {

/// Shares the placements of a run out among all cores.
///
/// Each round takes as many placements as keep the cores busy for a twentieth of a second, of as many positions as that
/// needs, and cuts them into portions. So neither one position with many placements nor many positions with one each
/// leave a core idle, and other workers find the rest of the queue.
class Rounds
{
public:
    /// What there is among the placements from `first` to before `last` of a position. On any thread.
    using TryOut =
        std::function<std::vector<Finding>(PositionQueue::Position position, std::size_t first, std::size_t last)>;

    /// All must outlive it.
    Rounds(std::size_t placementsAtPosition, PositionQueue& queue, Findings& findings, const GridSearch::Hooks& hooks);

    void run(const TryOut& tryOut);

private:
    /// A position of which something is not yet tried.
    struct Open
    {
        Open(PositionQueue::Position position, std::size_t left, std::optional<std::size_t> limit);

        const PositionQueue::Position position;
        std::atomic<std::size_t> left;
        Findings findings;
    };

    struct Portion
    {
        std::size_t size() const { return last - first; }

        Open* open;
        std::size_t first, last;
        bool isDone = false;
    };

    void fillUp();
    void work(Portion& portion, const TryOut& tryOut);
    void close(const Open& open);
    void adapt(double seconds);
    double getPartOfNext() const;

    const std::size_t m_AtPosition;
    PositionQueue& m_Queue;
    Findings& m_Findings;
    const GridSearch::Hooks& m_Hooks;

    /// Placements of a round and of a portion.
    std::size_t m_RoundSize, m_PortionSize = 1;
    std::deque<Open> m_Open;
    /// The first placement of the last of them that no portion has.
    std::size_t m_Next = 0;
    std::vector<Portion> m_Portions;
};

} // namespace zeb::indentation
