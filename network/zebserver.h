#pragma once

#include <QTcpServer>

namespace zeb::io::network {

class Socket;

/// A TCP server whose connections are framed sockets.
class Server : public QTcpServer
{
    Q_OBJECT
public:
    explicit Server(QObject* parent = nullptr);

    /// The next accepted connection, which the caller deletes; null when there is none.
    Socket* nextPendingSocket();
    /// Take connections with nextPendingSocket() instead.
    QTcpSocket* nextPendingConnection() override;

protected:
    void incomingConnection(qintptr handle) override;
};

} // namespace zeb::io::network
