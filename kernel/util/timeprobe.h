#pragma once

#include <QElapsedTimer>

namespace zeb::util {

/// A stopwatch that adds up its periods.
class TimeProbe
{
public:
    explicit TimeProbe(bool started = false);

    void start();
    void stop();
    void reset();
    /// Seconds, the running period included.
    double getTotalElapsedTime() const;

private:
    QElapsedTimer m_Timer;
    qint64 m_Nanoseconds = 0;
    bool m_Running = false;
};

} // namespace zeb::util
