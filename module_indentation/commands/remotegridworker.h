#pragma once

#include "kernel/main/command/command.h"
#include "module_indentation/remote/balance.h"
#include "module_indentation/remote/hostlist.h"
#include "module_indentation/remote/resultimport.h"

#include <QSemaphore>

#include <atomic>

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
        /// For the large answers of all machines, in kibibytes.
        QSemaphore& room;
        /// So many more problems with machines are for the console. The log has them all.
        std::atomic<int>& warningsLeft;
    };

    RemoteGridWorker(const zeb::indentation::Host& host, const Run& run);

    void execute() override;
    void abort() override;
    /// Parts with a machine that makes the job no faster. To be called now and then.
    void weigh();

    /// Whether the other machine has all that it needs, and so deserves a last word.
    bool isOpen() const { return m_IsOpen; }

private:
    using Position = zeb::indentation::PositionQueue::Position;
    using Socket = zeb::io::network::Socket;
    struct Answer
    {
        Position position;
        QByteArray text;
        /// Gives the room back.
        QSemaphoreReleaser room;
    };

    bool open(Socket& socket);
    bool sendProject(Socket& socket);
    void shareOut(Socket& socket);
    bool send(Socket& socket, Position position);
    bool receive(Socket& socket, Answer& answer);
    bool read(const Answer& answer);
    bool take(zeb::indentation::GridJob& answer, Position position);
    void giveBack(Position position);
    void close(Socket& socket);

    void fire(unsigned long event, Position position) const;
    /// Says nothing once the command was stopped.
    void warn(const QString& reason) const;

    const zeb::indentation::Host m_Host;
    const Run& m_Run;
    std::atomic<bool> m_IsOpen{false};
    /// The flag of an abort, or of weigh(), which leaves time to say good-bye.
    std::atomic<bool> m_IsOver{false};
    zeb::indentation::Balance m_Balance;
    /// What came back for them was of no use.
    std::set<Position> m_Refused;
};

} // namespace zeb::commands::indentation
