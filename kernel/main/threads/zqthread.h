#pragma once

#include <QThread>

namespace zeb::util {

/// A thread object that frees itself after run() has returned.
class ZQThread : public QThread
{
    Q_OBJECT
public:
    ZQThread();
    static void msleep(unsigned long ms);
};

} // namespace zeb::util
