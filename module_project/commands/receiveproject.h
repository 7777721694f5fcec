#pragma once

#include "kernel/main/command/command.h"

#include <QIODevice>

#include <memory>

namespace zeb::io::network {
class Socket;
}

namespace zeb::commands::project {

/// Waits for one project from a program that sends it with "sendproject", and loads it.
class ReceiveProject : public zeb::main::Command
{
public:
    ReceiveProject();

    void execute() override;

private:
    bool receive(unsigned int port);
    /// Null after an abort or an error.
    std::unique_ptr<zeb::io::network::Socket> waitForSender(unsigned int port);
    bool receiveFile(zeb::io::network::Socket& socket, QIODevice& file);
    /// False when the user keeps the scene that he has, or it could not be saved.
    bool makeRoom();
};

} // namespace zeb::commands::project
