#pragma once

#include "module_indentation/search/positionqueue.h"

#include <QElapsedTimer>

namespace zeb::indentation {

/// Compares what another machine costs this one with what it saves it. Where there are many contacts, to read about
/// them can take far longer than to find them; and another program on this very machine only takes its processors.
/// Any thread.
class Balance
{
public:
    explicit Balance(const PositionQueue& queue);

    /// When the other machine gets a position, and when it has to wait for one.
    void begin(bool sharesProcessors);
    void pause();
    void beginReading();
    void endReading();

    /// Once the other machine has cost the work of a whole position more than it has saved.
    bool isLoss() const;

private:
    /// How many seconds of all processors this program has used.
    static double getWork();

    const PositionQueue& m_Queue;
    mutable std::mutex m_Mutex;
    /// Valid from the first position on, and while an answer is read.
    QElapsedTimer m_Time, m_ReadingTime;
    bool m_SharesProcessors = false;
    bool m_IsWorking = false;
    std::size_t m_CompleteBefore = 0;
    double m_WorkBefore = 0;
    /// How long it took to read the answers so far, in seconds.
    double m_Reading = 0;
    int m_Answers = 0;
};

} // namespace zeb::indentation
