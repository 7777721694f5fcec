/*
 * Lets the system pick a TCP port, which is free again on return.
 */
#pragma once

#include <QTcpServer>

#include <stdexcept>

namespace zeb::test {

inline quint16 findFreePort()
{
    QTcpServer server;
    return server.listen() ? server.serverPort() : throw std::runtime_error("no free port");
}

} // namespace zeb::test
