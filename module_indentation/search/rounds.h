#pragma once

#include "module_indentation/search/gridsearch.h"

namespace zeb::indentation {

/// Shares the placements of a run out among all cores.
///
/// Each round takes as many placements as keep the cores busy for a fifth of a second, of as many positions as that
/// needs, and cuts them into portions. So neither one position with many placements nor many positions with one each
/// leave a core idle, and other workers find the rest of the queue. The cores only try placements; what has to be told
/// about positions is told by one of them in the next round, beside the others.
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
    /// A position that was taken and not yet reported.
    struct Open
    {
        PositionQueue::Position position;
        /// Placements that are not tried.
        std::size_t left;
        std::vector<Finding> found = {};
    };

    struct Portion
    {
        Open* open;
        std::size_t first, last;
        bool isDone = false;
        std::vector<Finding> found = {};
    };

    void takePortions();
    void dropWhatOthersHaveDone();
    double getPartDone() const;
    void addTo(std::vector<Finding>& found, const std::vector<Finding>& more) const;
    void gather(double seconds);
    void report();
    void close(const Open& open);

    const std::size_t m_AtPosition;
    PositionQueue& m_Queue;
    Findings& m_Findings;
    const GridSearch::Hooks& m_Hooks;

    /// In placements, like that of a portion.
    std::size_t m_RoundSize, m_PortionSize = 1;
    std::deque<Open> m_Open;
    /// The first placement of the last of them that no portion has.
    std::size_t m_Next = 0;
    std::vector<Portion> m_Portions;
    std::vector<PositionQueue::Position> m_Started;
};

} // namespace zeb::indentation
