#pragma once

#include "bench/measuring.h"
#include "kernel/main/running/commandstep.h"

#include <QEventLoop>

#include <functional>
#include <thread>

/// Work on a thread of its own, while the application goes on with its events. All return the seconds.
namespace zeb::bench {

inline double runElsewhere(const std::function<void()>& work)
{
    double seconds = 0;
    QEventLoop loop;
    std::thread thread([&] {
        seconds = secondsOf(work);
        QMetaObject::invokeMethod(&loop, "quit", Qt::QueuedConnection);
    });
    loop.exec();
    thread.join();
    return seconds;
}

inline double run(const QString& command)
{
    return runElsewhere([&] { zeb::main::CommandStep().run(command); });
}

} // namespace zeb::bench
