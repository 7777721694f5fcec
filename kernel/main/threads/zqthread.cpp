#include "kernel/main/threads/zqthread.h"

#include <QCoreApplication>

namespace zeb::util {

ZQThread::ZQThread()
{
    // The thread that makes this object may have no event loop, or end first.
    if (QCoreApplication::instance())
        moveToThread(QCoreApplication::instance()->thread());
    connect(this, &QThread::finished, this, &QObject::deleteLater);
}

void ZQThread::msleep(unsigned long ms)
{
    QThread::msleep(ms);
}

} // namespace zeb::util
