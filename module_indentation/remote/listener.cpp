/*
 * Accepts jobs from other programs on a TCP port and announces that port over Bonjour. After
 * listen has opened a server, each connection waits for a short pause and then becomes a
 * GridClient command for the command processor. The registrar gets its order through its own event
 * loop, and its answers come back queued to this object. There m_IsComplaintDue links success,
 * error and timeout, so that one announcement logs at most one failure.
 */
#include "module_indentation/remote/listener.h"

#include "kernel/log/logger.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_indentation/commands/gridclient.h"
#include "module_indentation/remote/hostlist.h"
#include "module_indentation/remote/reception.h"
#include "network/bonjourregistrar.h"
#include "network/zebserver.h"
#include "network/zebsocket.h"

#include <QHostInfo>
#include <QNetworkInterface>
#include <QTimer>

using zeb::io::network::BonjourAdapter;
using zeb::io::network::BonjourRecord;
using zeb::io::network::BonjourRegistrar;
using zeb::io::network::DiscoveryThread;
using zeb::log::Logger;

namespace zeb::indentation {

namespace {

enum Level { Warning = 2000, Information = 3000, Debug = 4000 };

// In milliseconds.
constexpr int RegistrationTime = 3000;
/// Each caller takes a thread, if only to be sent away. One that calls again and again must not keep the machine busy.
constexpr int PauseBetweenCallers = 50;
constexpr char NoDaemon[] = "The discovery daemon does not answer";

/// A second window is no fault, so its user is told what that means.
QString getReason(const QTcpServer& server)
{
    if (server.serverError() != QAbstractSocket::AddressInUseError)
        return server.errorString();
    return server.errorString() + ". Another program has it, such as the first window of this one. Remote jobs go "
                                  "there, and everything else works here.";
}

void logAddresses(bool hasIPv6)
{
    bool hasLinkLocal = false;
    for (const QNetworkInterface& interface : QNetworkInterface::allInterfaces()) {
        if (!interface.flags().testFlag(QNetworkInterface::IsUp))
            continue;
        for (const QNetworkAddressEntry& entry : interface.addressEntries()) {
            const QHostAddress address = entry.ip();
            const bool isIPv6 = address.protocol() == QAbstractSocket::IPv6Protocol;
            // When only the IPv4 server could be opened, nobody can reach this program by these
            // addresses, so they are not logged.
            if (isIPv6 && !hasIPv6)
                continue;
            // Collected over all interfaces, so that the hint below appears once, however many
            // such addresses there are.
            hasLinkLocal |= isIPv6 && address.toString().startsWith("FE80", Qt::CaseInsensitive);
            Logger::log(Debug, "%s : %s", qPrintable(interface.humanReadableName()), qPrintable(address.toString()));
        }
    }
    if (hasLinkLocal)
        Logger::log(Debug,
                    "IPv6 Link-Local adresse(s) where detected (starting with FE80). If you want to use them, you must "
                    "specifiy the outgoing interface on the client list.");
}

} // namespace

Listener::Listener(unsigned short port, QObject* parent)
    : QObject(parent)
    , m_Port(port)
{
}

Listener::~Listener() = default;

void Listener::listen(DiscoveryThread& discovery)
{
    // Comes before a port is open, so that the reception is ready when the first caller arrives.
    Reception::getInstance().reopen();
    // In Qt, Any takes IPv4 and IPv6 callers on one socket. A failure is only worth a debug
    // message here, because IPv4 alone is tried next, and that failure is a warning.
    mp_Server = open(QHostAddress::Any, "IPv6", Debug);
    const bool hasIPv6 = bool(mp_Server);
    if (!hasIPv6)
        mp_Server = open(QHostAddress::AnyIPv4, "IPv4", Warning);
    // Without a server nothing is announced, or others would find a service where nobody answers.
    if (!mp_Server)
        return;
    logAddresses(hasIPv6);
    if (BonjourAdapter::isAvailable())
        announce(discovery);
}

/// Null when the port is not to be had.
std::unique_ptr<zeb::io::network::Server> Listener::open(const QHostAddress& address, const char* kind,
                                                         int levelOfFailure)
{
    auto server = std::make_unique<Server>(nullptr);
    // Qt accepts no further connection while one is pending. With the pause of 50 ms before it is
    // taken, at most about 20 callers get through in a second.
    server->setMaxPendingConnections(1);
    connect(server.get(), &Server::newConnection, this, [server = server.get()] {
        // The server is also the context of the timer, so a server that is deleted during the
        // pause cancels the call.
        QTimer::singleShot(PauseBetweenCallers, server, [server] { acceptFrom(*server); });
    });
    if (server->listen(address, m_Port)) {
        Logger::log(Information, "Listening for remote jobs on Any%s port %d", kind, m_Port);
        return server;
    }
    Logger::log(levelOfFailure, "Listen (%s) failed with error: %s", kind, qPrintable(getReason(*server)));
    return nullptr;
}

void Listener::acceptFrom(Server& server)
{
    // Null when no connection is pending any more, and then no command is started.
    if (zeb::io::network::Socket* const socket = server.nextPendingSocket()) {
        auto* const client = new zeb::commands::indentation::GridClient(socket);
        zeb::main::Overseer::getCommandProcessor()->processCommand(client, client->getExecutionMode());
    }
}

void Listener::announce(DiscoveryThread& discovery)
{
    Logger::log(Debug, "Announcing ZEB service to the local network");
    // Both arguments are filled in at once, by number and not by position: host "lab-pc" and port
    // 7000 give "ZEB Indentation Service (7000) on lab-pc".
    const QString name =
        QString("ZEB Indentation Service (%2) on %1").arg(QHostInfo::localHostName(), QString::number(m_Port));
    // Told before the registration, so that HostList can leave out this program even if its
    // browser reports the service before the registrar answers.
    emit announced(name);
    mp_Registrar = discovery.create<BonjourRegistrar>();
    BonjourRegistrar* const registrar = mp_Registrar.get();
    m_IsComplaintDue = true;
    const auto finish = [this](const BonjourRecord& record) {
        // Silences the timer below, which fires in any case. An error that comes after the success
        // is not logged either.
        m_IsComplaintDue = false;
        emit announced(record.serviceName);
    };
    // Only a connection that is queued from the start makes the types of the arguments known.
    connect(registrar, &BonjourRegistrar::serviceRegistered, this, finish, Qt::QueuedConnection);
    // The library knows no better name for a missing daemon.
    const auto fail = [this](int error) {
        complain(error == BonjourAdapter::Unknown ? NoDaemon : BonjourAdapter::error2String(error));
    };
    connect(registrar, &BonjourRegistrar::error, this, fail, Qt::QueuedConnection);
    QTimer::singleShot(RegistrationTime, this, [this] { complain(NoDaemon); });
    // Runs on the thread of the registrar, possibly after this function has returned, so name and
    // port are captured by value.
    QMetaObject::invokeMethod(registrar, [registrar, name, port = m_Port] {
        registrar->registerService({name, HostList::ServiceType, QString()}, port);
    });
}

/// Once, whether it is an error or the time that is up.
void Listener::complain(const QString& reason)
{
    if (std::exchange(m_IsComplaintDue, false))
        Logger::log(Warning, "Registerering service failed: %s", qPrintable(reason));
}

} // namespace zeb::indentation
