/*
 * Sends the scene of a grid job to other machines and keeps one worker command for each host. The
 * constructor starts the host search and gives an Organizer to the command processor; its execute
 * waits for hosts, writes the project to a temporary file, starts the workers and watches them
 * until they end. Through m_Run the workers share the queue, the findings and the limits.
 * JobSharing::end closes the queue, stops the workers and waits for the Organizer before deleting
 * it, because the workers use what it owns.
 */
#include "module_indentation/remote/jobsharing.h"

#include "kernel/io/temporaryfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/future.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/util/zpointer.h"
#include "module_indentation/commands/remotegridworker.h"
#include "module_indentation/gui/gridjobspanel.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/remote/protocol.h"
#include "module_project/io/projectwriter.h"
#include "module_project/projectfile.h"
#include "module_project/projectlock.h"

#include <QScopeGuard>
#include <QTemporaryFile>

#include <atomic>
#include <limits>
#include <mutex>

using namespace zeb::main;
using zeb::commands::indentation::RemoteGridWorker;
using zeb::log::warn;

namespace zeb::indentation {

namespace {

// In milliseconds.

/// For the last words of the workers.
constexpr int Grace = 1000;
// Also the interval at which conditions are looked at that nobody signals, such as the time
// running out in isSearchNew.
constexpr int WaitSlice = 100;

/// Anybody can announce machines that do not answer.
constexpr int MostWarnings = 20;

} // namespace

/// Stores the scene for the others, and looks after one worker for each host.
class JobSharing::Organizer : public Command
{
public:
    Organizer(const GridJob& job, const HostList& hosts, const QStringList& entries, PositionQueue& queue,
              Findings& findings)
        : Command(new CommandDescriptor(QObject::tr("Shares a grid job"), "sharegridjob"))
        , m_Hosts(hosts)
        , m_Entries(entries)
        , m_Import(job)
        , m_Run{job, m_Import, queue, findings, QString(), m_Room, m_WarningsLeft}
    {
        m_Internal = true;
        getFuture()->setWait(true, 16);
    }

    void execute() override
    {
        // Covers the early returns too; without it, end would wait out its whole grace period for
        // an Organizer that had nothing to do.
        const auto atEnd = qScopeGuard([this] { WaitPoint::change([this] { m_IsDone = true; }); });
        if (m_Hosts.isSearchNew())
            awaitHosts();
        if (m_Entries.isEmpty())
            return;
        if (settings::SimplifyClients.read())
            m_Hosts.removeDuplicateHosts(m_Entries, m_Abort);
        zeb::io::TemporaryFile project;
        if (!writeProject(project))
            return;
        // Set before the workers start, since they get the path through m_Run. The file stays in
        // scope while watchWorkers waits for them.
        m_Run.projectFile = project.getPath();
        startWorkers();
        watchWorkers();
    }

    /// For a WaitPoint.
    bool isDone() const { return m_IsDone; }

    void abort() override
    {
        stop([](const RemoteGridWorker&) { return true; });
    }
    /// Leaves those alone that can end by themselves.
    void stopUnready()
    {
        stop([](const RemoteGridWorker& worker) { return !worker.isOpen(); });
    }

private:
    void stop(const std::function<bool(const RemoteGridWorker&)>& isMeant)
    {
        // The flag is set before the lock is taken, and startWorkers holds the lock for its whole
        // loop. So either the loop sees the flag and starts no more, or the workers it has started
        // are in the list by the time this function goes through it. Workers that are not meant go
        // on, as watchWorkers does not look at the flag.
        Command::abort();
        const std::lock_guard lock(m_Mutex);
        for (const auto& worker : m_Workers)
            if (isMeant(*worker))
                worker->abort();
    }

    void awaitHosts()
    {
        while (m_Hosts.isSearchNew() && !isAborted() && !WaitPoint::isShutDown())
            WaitPoint::waitFor([this] { return isAborted(); }, WaitSlice);
        // Read anew, as the entries from the constructor lack the hosts that were discovered
        // during the wait.
        m_Entries = m_Hosts.getHosts();
    }

    /// Not with "saveproject", for which the run would pause.
    bool writeProject(zeb::io::TemporaryFile& file)
    {
        const QString folder = zeb::io::TemporaryFile::getFolder();
        QTemporaryFile named(folder + "/zeb_tmp_XXXXXX" + zeb::project::TemporarySuffix);
        if (!named.open()) {
            warn(QString("%1: %2").arg(folder, named.errorString()));
            return false;
        }
        {
            const zeb::project::ProjectLock lock;
            zeb::project::ProjectProgress progress(*this, QObject::tr("Saving ..."), false);
            if (!zeb::project::ProjectWriter(progress, m_Abort).write(named.fileName(), false))
                return false;
            // Still under the project lock, so that the names belong to the same state of the
            // scene as the file just written.
            m_Import.noteNames();
        }
        // A size of 4294967295 bytes still fits, one byte more does not.
        const bool fits = file.adopt(named.fileName()) && file.size() <= std::numeric_limits<quint32>::max();
        if (!fits)
            warn("The project is too large to be sent, so no other machine helps.");
        return fits && !isAborted();
    }

    void startWorkers()
    {
        const std::lock_guard lock(m_Mutex);
        const int ownPort = int(settings::Port.read());
        for (const QString& entry : qAsConst(m_Entries)) {
            if (isAborted())
                return;
            m_Workers.push_back(std::make_unique<RemoteGridWorker>(Host::read(entry, ownPort), m_Run));
            m_Workers.back()->getFuture()->setWait(true, 16);
            Overseer::getCommandProcessor()->processCommand(m_Workers.back().get(), Own);
        }
    }

    void watchWorkers() const
    {
        // Any state but 0 counts as ended. Without workers this is true at once. No lock is needed
        // to read m_Workers here, because only startWorkers changes it, earlier on the same
        // thread.
        const auto areDone = [this] {
            return std::all_of(m_Workers.begin(), m_Workers.end(),
                               [](const auto& worker) { return worker->getFuture()->getState() != 0; });
        };
        while (!WaitPoint::waitFor(areDone, WaitSlice) && !WaitPoint::isShutDown())
            for (const auto& worker : m_Workers)
                worker->weigh();
        for (const auto& worker : m_Workers)
            worker->getFuture()->wait();
    }

    const HostList& m_Hosts;
    QStringList m_Entries;
    ResultImport m_Import;
    QSemaphore m_Room{protocol::LargestAnswer >> 10};
    std::atomic<int> m_WarningsLeft{MostWarnings};
    // Refers to the semaphore and the counter above, which cannot be copied, so they must be
    // declared before it. The workers come last and are therefore destroyed before all that they
    // use.
    RemoteGridWorker::Run m_Run;
    std::atomic<bool> m_IsDone{false};
    std::mutex m_Mutex;
    std::vector<std::unique_ptr<RemoteGridWorker>> m_Workers;
};

JobSharing::JobSharing(const GridJob& job, HostList& hosts, PositionQueue& queue, Findings& findings)
    : m_Queue(queue)
{
    zeb::gui::indentation::GridJobsPanel::clearNotes();
    hosts.search();
    const QStringList entries = hosts.getHosts();
    // An empty list is no reason to give up while the search is new: the Organizer then waits for
    // hosts to be discovered.
    if (entries.isEmpty() && !hosts.isSearchNew())
        return;
    mp_Organizer = std::make_unique<Organizer>(job, hosts, entries, queue, findings);
    Overseer::getCommandProcessor()->processCommand(mp_Organizer.get(), Command::Own);
}

JobSharing::~JobSharing()
{
    end(true);
}

void JobSharing::end(bool atOnce)
{
    if (!mp_Organizer)
        return;
    // Comes before the grace period, so that workers with an open connection find no more work and
    // can end by themselves.
    m_Queue.finish();
    mp_Organizer->stopUnready();
    if (!atOnce)
        WaitPoint::waitFor([this] { return mp_Organizer->isDone(); }, Grace);
    const zeb::util::ZPointer<Future> future(mp_Organizer->getFuture());
    mp_Organizer->abort();
    future->wait();
    // The program has stopped, and the command may still be at work on its thread.
    if (!future->getState())
        static_cast<void>(mp_Organizer.release());
    // Null from here on, so the end(true) of the destructor does nothing after an explicit end.
    mp_Organizer.reset();
}

} // namespace zeb::indentation
