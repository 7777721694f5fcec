#include "module_indentation/remote/hostlist.h"

#include "kernel/log/warn.h"
#include "network/bonjourresolver.h"
#include "network/hostlookup.h"

#include <QTimer>

#include <algorithm>
#include <set>
#include <utility>

using zeb::io::network::BonjourAdapter;
using zeb::io::network::BonjourBrowser;
using zeb::io::network::BonjourRecord;
using zeb::io::network::BonjourResolver;
using zeb::log::Logger;
using zeb::log::warn;

namespace zeb::indentation {

namespace {

constexpr int ResolveTimeout = 3000;
constexpr int LookUpTimeout = 2000;
constexpr int HighestPort = 65535;

QString entryOf(const QString& name, int port)
{
    return QString("%1:%2").arg(name).arg(port);
}

QString entryOf(const BonjourResolver::Service& service)
{
    const QString& name = service.hostTarget;
    return entryOf(name.endsWith(".local.") ? name.chopped(1) : name, service.port);
}

} // namespace

const QString HostList::ServiceType = "_zebindentation._tcp";

Host Host::read(const QString& entry, int otherPort)
{
    const int colon = entry.lastIndexOf(':');
    bool hasPort = false;
    const int port = entry.mid(colon + 1).toInt(&hasPort);
    return colon > 0 && hasPort ? Host{entry.left(colon), port} : Host{entry, otherPort};
}

HostList::HostList(QObject* parent)
    : QObject(parent)
{
}

void HostList::configure(const QStringList& entries, int ownPort, bool discover)
{
    m_Known.with([&](Known& known) {
        known.listed = entries;
        known.ownPort = ownPort;
        known.discover = discover;
    });
    QMetaObject::invokeMethod(this, [this] {
        if (m_Known.get().discover)
            startBonjourBrowsing();
        else
            stopBonjourBrowsing();
    });
}

void HostList::setOwnService(const QString& name)
{
    m_OwnService = name;
    if (mp_Browser)
        bonjourRecordsChanged(mp_Browser->currentRecords());
}

QStringList HostList::getHosts() const
{
    const Known known = m_Known.get();
    QStringList hosts;
    for (const QString& entry : known.discover ? known.listed + known.discovered : known.listed) {
        const int port = Host::read(entry, known.ownPort).port;
        if (port < 1 || port > HighestPort)
            warn(QString("The port of the client %1 does not exist, it is left out.").arg(entry));
        else if (!entry.isEmpty())
            hosts << entry;
    }
    return hosts;
}

void HostList::removeDuplicateHosts(QStringList& hosts, const std::atomic<bool>& abort) const
{
    const int ownPort = m_Known.get().ownPort;
    QStringList names;
    for (const QString& entry : qAsConst(hosts))
        names << Host::read(entry, ownPort).name;
    const QList<QHostInfo> lookUps = zeb::io::network::lookUpHosts(names, LookUpTimeout, abort);
    std::set<QString> entries;
    for (int i = 0; i < hosts.size(); ++i) {
        const bool isKnown = lookUps[i].error() == QHostInfo::NoError;
        if (!isKnown)
            warn(lookUps[i].errorString());
        entries.insert(isKnown ? entryOf(lookUps[i].hostName().toLower(), Host::read(hosts[i], ownPort).port)
                               : hosts[i]);
    }
    hosts = QStringList(entries.begin(), entries.end());
}

void HostList::startBonjourBrowsing()
{
    if (mp_Browser || !BonjourAdapter::isAvailable())
        return;
    mp_Browser = new BonjourBrowser(this);
    connect(mp_Browser, &BonjourBrowser::currentBonjourRecordsChanged, this, &HostList::bonjourRecordsChanged);
    // Such as without a daemon, or when it has ended. The next change of the settings tries again.
    connect(mp_Browser, &BonjourBrowser::error, this, [this](int error) {
        Logger::log(4000, "Searching for clients failed: %s", qPrintable(BonjourAdapter::error2String(error)));
        stopBonjourBrowsing();
    });
    mp_Browser->browseForServiceType(ServiceType);
}

void HostList::stopBonjourBrowsing()
{
    if (!mp_Browser)
        return;
    // It may be in the middle of telling something.
    mp_Browser->disconnect(this);
    mp_Browser->deleteLater();
    mp_Browser = nullptr;
    bonjourRecordsChanged({});
}

void HostList::bonjourRecordsChanged(BonjourBrowser::BonjourRecordList records)
{
    records.erase(std::remove_if(records.begin(), records.end(),
                                 [this](const BonjourRecord& record) { return record.serviceName == m_OwnService; }),
                  records.end());
    // What an older report is still waiting for goes with its resolvers.
    mp_Resolvers = std::make_unique<QObject>();
    m_Resolved.clear();
    m_Unresolved = records.size();
    if (records.isEmpty())
        store({});
    for (int i = 0; i < records.size(); ++i)
        resolve(records[i], i);
}

void HostList::resolve(const BonjourRecord& record, int index)
{
    auto* const resolver = new BonjourResolver(false, mp_Resolvers.get());
    auto* const timer = new QTimer(resolver);
    const auto finish = [this, resolver, timer] {
        resolver->disconnect(this);
        timer->stop();
        resolver->deleteLater();
        if (--m_Unresolved == 0)
            store(m_Resolved.values());
    };
    const auto fail = [resolver, finish] {
        warn("Resolve failed: " + resolver->errorText());
        finish();
    };
    const auto take = [this, index, finish, fail](const BonjourResolver::Service& service) {
        if (service.port <= 0)
            return fail();
        m_Resolved[index] = entryOf(service);
        finish();
    };
    connect(resolver, &BonjourResolver::recordResolved, this, take);
    connect(resolver, &BonjourResolver::error, this, fail);
    connect(timer, &QTimer::timeout, this, fail);
    timer->start(ResolveTimeout);
    resolver->resolveBonjourRecord(record);
}

void HostList::store(const QStringList& discovered)
{
    const QStringList former = m_Known.with([&](Known& known) { return std::exchange(known.discovered, discovered); });
    for (const QString& host : discovered)
        if (!former.contains(host))
            Logger::log(4000, "Discovered client: %s", qPrintable(host));
    for (const QString& host : former)
        if (!discovered.contains(host))
            Logger::log(4000, "Client has gone: %s", qPrintable(host));
}

} // namespace zeb::indentation
