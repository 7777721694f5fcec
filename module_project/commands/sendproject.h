#pragma once

#include "kernel/main/command/command.h"

#include <QHostAddress>

namespace zeb::io::network {
class Socket;
}

namespace zeb::commands::project {

/// Sends a project file to a program that listens with "receiveproject".
class SendProject : public zeb::main::Command
{
public:
    static const QString CommandName;

    SendProject();

    void execute() override;

    /// Whether the whole file went out; the log tells why not.
    bool transferProject(const QHostAddress& address, unsigned short port, const QString& fileName);

    /// Saves the present state into a new temporary file that only this user can read, and returns its
    /// path; empty when that fails. The caller removes the file.
    static QString saveTempProject(bool includeAdditionData);

private:
    bool sendFile(zeb::io::network::Socket& socket, const QString& fileName);
};

} // namespace zeb::commands::project
