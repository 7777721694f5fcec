/*
 * Weighs the time spent on reading answers, and the processor time another program takes here,
 * against the work that its positions would have cost. The first begin() sets the starting point,
 * later calls only resume, and isLoss() compares what has been added since.
 */
#include "module_indentation/remote/balance.h"

#include "mesh/parallel.h"

#include <ctime>

namespace zeb::indentation {

namespace {

double getSeconds(const QElapsedTimer& time)
{
    // An invalid timer counts as 0, so a reading that is not under way adds nothing in isLoss().
    return time.isValid() ? double(time.nsecsElapsed()) * 1e-9 : 0;
}

} // namespace

Balance::Balance(const PositionQueue& queue)
    : m_Queue(queue)
{
}

void Balance::begin(bool sharesProcessors)
{
    const std::lock_guard lock(m_Mutex);
    m_IsWorking = true;
    if (m_Time.isValid())
        return;
    m_SharesProcessors = sharesProcessors;
    m_CompleteBefore = m_Queue.countCompleteHere();
    m_WorkBefore = getWork();
    m_Time.start();
}

void Balance::pause()
{
    const std::lock_guard lock(m_Mutex);
    m_IsWorking = false;
}

void Balance::beginReading()
{
    const std::lock_guard lock(m_Mutex);
    m_ReadingTime.start();
}

void Balance::endReading()
{
    const std::lock_guard lock(m_Mutex);
    m_Reading += getSeconds(m_ReadingTime);
    m_ReadingTime.invalidate();
    ++m_Answers;
}

bool Balance::isLoss() const
{
    // A helper has to load the project before its first answer.
    constexpr double TrialTime = 1, TimeForFirstAnswer = 15;
    const std::lock_guard lock(m_Mutex);
    const double seconds = getSeconds(m_Time);
    const std::size_t complete = m_Queue.countCompleteHere() - m_CompleteBefore;
    // No verdict while the other machine waits, nor before the trial time is over.
    if (!m_IsWorking || seconds < (m_Answers > 0 ? TrialTime : TimeForFirstAnswer))
        return false;
    const double work = getWork() - m_WorkBefore;
    // The search would use all processors.
    const double taken = m_SharesProcessors ? std::max(0.0, seconds * zeb::mesh::parallel::threadCount() - work) : 0;
    // A position that is not complete costs at least the work so far.
    const double ofPosition = work / double(std::max<std::size_t>(complete, 1));
    // With 5 positions complete in those 50 seconds, one costs 10. After 3 answers, the costs must
    // exceed (3 + 1) * 10 = 40, so 30 plus 4 of reading is no loss yet.
    return m_Reading + getSeconds(m_ReadingTime) + taken > (m_Answers + 1) * ofPosition;
}

double Balance::getWork()
{
    return double(std::clock()) / CLOCKS_PER_SEC;
}

} // namespace zeb::indentation
