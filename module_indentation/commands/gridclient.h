#pragma once

#include "kernel/main/running/gueststay.h"
#include "module_indentation/gridjob.h"
#include "module_indentation/remote/protocol.h"

namespace zeb::io {
class TemporaryFile;
}
namespace zeb::io::network {
class Socket;
}

namespace zeb::commands::indentation {

/// Serves the job of another program: takes over its scene, and tries one position after the other. One job at a time;
/// all others are sent away.
///
/// Until a complete project is there, the user notices nothing. Then the scene and the settings are the job's, until
/// it ends or the user starts anything; what he does happens in an empty scene with his own settings.
class GridClient : public zeb::main::GuestCommand
{
public:
    /// Takes over an accepted connection.
    explicit GridClient(zeb::io::network::Socket* socket);
    ~GridClient() override;

    void execute() override;

private:
    /// What the sender tells before it wants an answer.
    struct Opening;
    struct Job
    {
        zeb::indentation::ElementHandle mover;
        zeb::indentation::ElementHandle resting;
        std::shared_ptr<zeb::indentation::Grid> grid;
    };

    bool isWelcome();
    void serve();
    bool receive(Opening& opening);
    bool receiveProject(zeb::io::TemporaryFile& file);
    std::shared_ptr<zeb::indentation::Grid> receiveGrid();
    /// Where the user wants his scene to be saved before it goes; empty when it stays.
    QString askForScene();
    bool saveCopy(const QString& file);
    /// False unless it was loaded whole.
    bool loadProject(const QString& path);
    static std::optional<Job> findJob(const Opening& opening);
    void tryPositions(const Job& job);
    std::optional<zeb::indentation::protocol::Task> receiveTask();

    /// Runs a part of the work, which is stopped with this command. False when it did not do all.
    bool run(std::unique_ptr<zeb::main::Command> step);
    bool isSenderThere();
    /// Passes on whether a message was received. Otherwise tells why, unless it was this command that stopped.
    bool hasCome(bool isReceived) const;

    std::unique_ptr<zeb::io::network::Socket> mp_Socket;
};

} // namespace zeb::commands::indentation
