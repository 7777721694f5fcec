#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/running/calculation.h"
#include "module_indentation/gridjob.h"
#include "module_indentation/remote/protocol.h"

#include <atomic>

namespace zeb::io {
class TemporaryFile;
}
namespace zeb::main {
class Event;
}
namespace zeb::io::network {
class Socket;
}

namespace zeb::commands::indentation {

/// Serves the job of another program: takes over its scene, and tries one position after the other. One job at a time;
/// all others are sent away.
///
/// The scene belongs to the job meanwhile, and is empty afterwards. When somebody changes it all the same, it is his,
/// and the job ends.
class GridClient : public zeb::main::Command
{
public:
    /// Takes over an accepted connection.
    explicit GridClient(zeb::io::network::Socket* socket);
    ~GridClient() override;

    void execute() override;

private:
    struct Job
    {
        zeb::indentation::ElementHandle mover;
        zeb::indentation::ElementHandle resting;
        std::shared_ptr<zeb::indentation::Grid> grid;
    };

    void serve();
    bool isWelcome();
    /// False when the user keeps his scene, or what arrives is no project of a job.
    bool receiveProject(zeb::io::TemporaryFile& file);
    bool receiveFile(zeb::io::TemporaryFile& file);
    bool loadProject(const QString& path);
    std::optional<Job> receiveJob();
    zeb::indentation::ElementHandle receiveElement(const QString& message, const QString& complaint);
    std::shared_ptr<zeb::indentation::Grid> receiveGrid();
    void tryPositions(const Job& job);
    std::optional<zeb::indentation::protocol::Task> receiveTask();
    void leaveScene();

    bool isSenderThere();
    bool isSceneForeign() const;
    bool isSceneOurs() const;
    void projectLoaded(const zeb::main::Event* event);
    void jobsChanged(const zeb::main::Event* event);
    /// Why the connection has failed, unless it was this command that stopped.
    void warnOfConnection() const;

    std::unique_ptr<zeb::io::network::Socket> mp_Socket;
    /// That of the manager's jobs as long as nobody else changes the scene.
    std::atomic<std::int64_t> m_Generation;
    bool m_IsLoadedWhole = false;
    bool m_IsTakenOver = false;
    /// Keeps waiting calculations out of the sender's scene until that is gone.
    std::optional<zeb::main::CalculationBarrier> m_Barrier;
};

} // namespace zeb::commands::indentation
