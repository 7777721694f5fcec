/*
 * Sums finished periods and adds the running one only when asked, so reading does not disturb the
 * measurement.
 */
#include "kernel/util/timeprobe.h"

namespace zeb::util {

TimeProbe::TimeProbe(bool started)
{
    if (started)
        start();
}

void TimeProbe::start()
{
    // A second start would otherwise restart the timer and lose the period so far.
    if (m_Running)
        return;
    m_Timer.start();
    m_Running = true;
}

void TimeProbe::stop()
{
    if (m_Running)
        m_Nanoseconds += m_Timer.nsecsElapsed();
    m_Running = false;
}

// Also ends a running period without counting it; start() is needed again.
void TimeProbe::reset()
{
    m_Nanoseconds = 0;
    m_Running = false;
}

double TimeProbe::getTotalElapsedTime() const
{
    return (m_Nanoseconds + (m_Running ? m_Timer.nsecsElapsed() : 0)) * 1e-9;
}

} // namespace zeb::util
