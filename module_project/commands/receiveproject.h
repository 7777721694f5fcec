#pragma once

#include "kernel/main/command/command.h"

#include <QIODevice>
#include <QObject>

#include <memory>

namespace zeb::io::network {
class Socket;
}

namespace zeb::commands::project {

/// Waits for one project from a program that sends it with "sendproject", and loads it.
class ReceiveProject : public QObject, public zeb::main::Command
{
    Q_OBJECT
public:
    ReceiveProject();

    void execute() override;

private slots:
    void progress(int value);

private:
    bool receive(unsigned int port);
    /// Null after an abort or an error.
    std::unique_ptr<zeb::io::network::Socket> waitForSender(unsigned int port);
    bool receiveFile(zeb::io::network::Socket& socket, QIODevice& file);
};

} // namespace zeb::commands::project
