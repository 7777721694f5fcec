#pragma once

#include "module_indentation/remote/hostlist.h"
#include "network/discoverythread.h"

namespace zeb::main {
class Event;
}

namespace zeb::indentation {

class Listener;

/// Which programs help this one, and whether it helps others, as the user has set it. Made and deleted on the
/// application thread.
///
/// A program in batch mode serves no other: a foreign job would take the place of its scene between two lines of its
/// script. It looks for others only when it has a job to share.
class Network : public QObject
{
    Q_OBJECT
public:
    Network();
    ~Network() override;

    HostList& getHosts() const { return *mp_Hosts; }

private:
    void settingsChanged(const zeb::main::Event* event);
    void updateListener();

    zeb::io::network::DiscoveryThread m_Discovery;
    const zeb::io::network::DiscoveryThread::Pointer<HostList> mp_Hosts;
    std::unique_ptr<Listener> mp_Listener;
};

} // namespace zeb::indentation
