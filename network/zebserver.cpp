/*
 * Wraps accepted connections in Socket objects: incomingConnection() queues them, and
 * nextPendingSocket() hands them out with their own type.
 */
#include "network/zebserver.h"

#include "kernel/log/logger.h"
#include "network/zebsocket.h"

namespace zeb::io::network {

Server::Server(QObject* parent)
    : QTcpServer(parent)
{
}

Socket* Server::nextPendingSocket()
{
    return qobject_cast<Socket*>(QTcpServer::nextPendingConnection());
}

QTcpSocket* Server::nextPendingConnection()
{
    log::Logger::log(1000, "Please don't call this method, use nextPendingSocket!");
    return QTcpServer::nextPendingConnection();
}

void Server::incomingConnection(qintptr handle)
{
    auto socket = std::make_unique<Socket>();
    // A descriptor that the socket refuses is not queued, and the socket is deleted here;
    // otherwise the server takes it over.
    if (socket->setSocketDescriptor(handle))
        addPendingConnection(socket.release());
}

} // namespace zeb::io::network
