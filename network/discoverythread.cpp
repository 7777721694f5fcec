#include "network/discoverythread.h"

#include "network/bonjouradapter.h"

#include <QThread>

namespace zeb::io::network {

namespace {

/// Enough to withdraw what is announced, in milliseconds. Otherwise the daemon does it when the program has ended.
constexpr int Patience = 500;

} // namespace

DiscoveryThread::DiscoveryThread()
    : mp_Thread(std::make_unique<QThread>())
{
    // Loading changes the environment, which no other thread may read meanwhile.
    BonjourAdapter::isAvailable();
    mp_Thread->start();
}

DiscoveryThread::~DiscoveryThread()
{
    mp_Thread->quit();
    if (!mp_Thread->wait(Patience))
        static_cast<void>(mp_Thread.release());
}

void DiscoveryThread::take(QObject& object)
{
    object.moveToThread(mp_Thread.get());
}

} // namespace zeb::io::network
