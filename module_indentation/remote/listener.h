#pragma once

#include "network/discoverythread.h"

class QHostAddress;

namespace zeb::io::network {
class BonjourRegistrar;
class Server;
} // namespace zeb::io::network

namespace zeb::indentation {

/// Lets other programs send their jobs here, and announces that on the local network. On the application thread.
class Listener : public QObject
{
    Q_OBJECT
public:
    explicit Listener(unsigned short port, QObject* parent = nullptr);
    ~Listener() override;

    /// The log tells how it went. A port that is taken is not tried again.
    void listen(zeb::io::network::DiscoveryThread& discovery);

    unsigned short getPort() const { return m_Port; }

signals:
    /// The name by which others find this program, and once more when the network has changed it.
    void announced(QString service);

private:
    using Server = zeb::io::network::Server;

    std::unique_ptr<Server> open(const QHostAddress& address, const char* kind, int levelOfFailure);
    static void acceptFrom(Server& server);
    void announce(zeb::io::network::DiscoveryThread& discovery);
    void complain(const QString& reason);

    const unsigned short m_Port;
    /// For both kinds of addresses where that is possible, else for the old ones.
    std::unique_ptr<Server> mp_Server;
    zeb::io::network::DiscoveryThread::Pointer<zeb::io::network::BonjourRegistrar> mp_Registrar;
    bool m_IsComplaintDue = false;
};

} // namespace zeb::indentation
