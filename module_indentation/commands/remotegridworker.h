#pragma once

#include "kernel/main/command/command.h"
#include "module_indentation/remote/hostlist.h"
#include "module_indentation/remote/resultimport.h"

namespace zeb::io::network {
class Socket;
}

namespace zeb::commands::indentation {

/// Has positions of a running job tried by another machine, until none is left or the other one fails. No position is
/// lost by that.
class RemoteGridWorker : public zeb::main::Command
{
public:
    /// What all workers of a run use, and what outlives them.
    struct Run
    {
        const zeb::indentation::GridJob& job;
        const zeb::indentation::ResultImport& import;
        zeb::indentation::PositionQueue& queue;
        zeb::indentation::Findings& findings;
        QString projectFile;
    };

    RemoteGridWorker(const zeb::indentation::Host& host, const Run& run);

    void execute() override;

private:
    using Position = zeb::indentation::PositionQueue::Position;
    using Socket = zeb::io::network::Socket;

    bool open(Socket& socket);
    bool sendProject(Socket& socket);
    void shareOut(Socket& socket);
    /// Null when the other machine fails.
    zeb::indentation::JobPointer haveTried(Socket& socket, Position position);
    bool take(zeb::indentation::GridJob& answer, Position position);
    void giveBack(Position position);
    void close(Socket& socket);

    void fire(unsigned long event, Position position) const;
    /// Nobody is told of what was stopped.
    void warn(const QString& reason) const;

    const zeb::indentation::Host m_Host;
    const Run& m_Run;
};

} // namespace zeb::commands::indentation
