/*
 * Merges the hosts that the user lists with those that Bonjour finds on the local network. Callers
 * on other threads share the guarded m_Known with this object; the browser, m_Services and the
 * look-ups stay on its own thread, to which update hands over. A report of the browser changes
 * m_Services, lookUpNext starts resolvers for services without a host, and store publishes what
 * they find in m_Known. From there getHosts reads without waiting, while removeDuplicateHosts
 * waits for names to be looked up.
 */
#include "module_indentation/remote/hostlist.h"

#include "kernel/log/warn.h"
#include "module_indentation/remote/reception.h"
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
/// More than honest machines announce in one network. Each costs a job a connection and a thread.
constexpr std::size_t MostServices = 100;
/// Each takes a connection to the daemon.
constexpr int MostLookUpsAtOnce = 4;
// A service that has used up its tries stays in the list without a host. It starts again from zero
// only when its record has left the reports and comes back.
constexpr int MostLookUpsOfService = 3;
constexpr int LookUpTimeout = 2000;
constexpr int HighestPort = 65535;
/// In which the daemon has asked the local network, and tells of all who have answered.
constexpr auto TimeToFind = std::chrono::seconds(1);

// Host::read splits at the last colon, so a name with colons of its own comes back whole:
// "fe80::1" and 7000 give "fe80::1:7000", and from that the same two parts again.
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
    // Without any colon, mid(0) has parsed the whole entry, so "7000" did yield a number; the test
    // for colon > 0 still makes it a name. The range is left to getHosts: "lab-pc:70000" passes
    // here with port 70000.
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
    update();
}

void HostList::search()
{
    // The first time stays, so a later search does not make the list count as new again. It still
    // leads to an update, which starts a browser anew if an error had ended the former one.
    m_Known.with([](Known& known) {
        if (!known.searchBegin)
            known.searchBegin = Clock::now();
    });
    update();
}

bool HostList::isSearchNew() const
{
    const Known known = m_Known.get();
    return known.discover && known.searchBegin && Clock::now() < *known.searchBegin + TimeToFind;
}

/// Once, however often it is asked for while the daemon holds up the thread.
void HostList::update()
{
    if (m_IsUpdateDue.exchange(true))
        return;
    QMetaObject::invokeMethod(this, [this] {
        // Cleared before m_Known is read: a change that comes after the reading then posts a
        // further update instead of getting lost.
        m_IsUpdateDue = false;
        const Known known = m_Known.get();
        if (known.discover && known.searchBegin)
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
        // If both names resolve to "lab-pc" and the own port is 7000, "LAB-PC" and "lab-pc:7000"
        // become the same entry and the set keeps one. The index ties hosts and look-ups together,
        // so both must have the same order.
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
    // An empty report clears m_Services together with the look-ups under way, and empties the
    // discovered hosts.
    bonjourRecordsChanged({});
}

/// Only what is new is looked up.
void HostList::bonjourRecordsChanged(BonjourBrowser::BonjourRecordList records)
{
    records.erase(std::remove_if(records.begin(), records.end(),
                                 [this](const BonjourRecord& record) { return record.serviceName == m_OwnService; }),
                  records.end());
    // Removing a service in the middle of a look-up deletes its resolver and timer too, so they
    // cannot use the reference that lookUp has captured. A list leaves its other elements in
    // place, which keeps their references valid; a vector would not.
    m_Services.remove_if([&records](const Service& service) { return !records.contains(service.record); });
    for (const BonjourRecord& record : qAsConst(records)) {
        if (m_Services.size() == MostServices)
            break;
        if (std::none_of(m_Services.begin(), m_Services.end(),
                         [&record](const Service& service) { return service.record == record; }))
            m_Services.push_back({record, QString(), 0, nullptr});
    }
    store();
    lookUpNext();
}

/// A service that has failed waits until all others had their turn.
void HostList::lookUpNext()
{
    auto running = std::count_if(m_Services.begin(), m_Services.end(), [](const Service& s) { return bool(s.lookUp); });
    for (int lookUps = 0; lookUps < MostLookUpsOfService; ++lookUps)
        for (Service& service : m_Services)
            if (service.host.isEmpty() && !service.lookUp && service.lookUps == lookUps) {
                // Compared before it is counted up: with three running, one more starts, and the
                // next candidate ends the function. Each look-up that finishes calls it again.
                if (running++ == MostLookUpsAtOnce)
                    return;
                lookUp(service);
            }
}

void HostList::lookUp(Service& service)
{
    ++service.lookUps;
    service.lookUp = std::make_unique<QObject>();
    auto* const resolver = new BonjourResolver(false, service.lookUp.get());
    auto* const timer = new QTimer(resolver);
    const auto finish = [this, &service, resolver] {
        resolver->disconnect(this);
        // The library may still be in the call that brought the reply.
        service.lookUp.release()->deleteLater();
        // Queued, because a resolver that fails at once does so inside the loop of lookUpNext,
        // which would otherwise be entered again from within.
        QMetaObject::invokeMethod(this, &HostList::lookUpNext, Qt::QueuedConnection);
    };
    const auto fail = [resolver, finish] {
        Reception::getInstance().complain("Resolve failed: " + resolver->errorText());
        finish();
    };
    const auto take = [this, &service, finish, fail](const BonjourResolver::Service& found) {
        if (found.port <= 0)
            return fail();
        service.host = entryOf(found);
        store();
        finish();
    };
    connect(resolver, &BonjourResolver::recordResolved, this, take);
    connect(resolver, &BonjourResolver::error, this, fail);
    connect(timer, &QTimer::timeout, this, fail);
    timer->start(ResolveTimeout);
    resolver->resolveBonjourRecord(service.record);
}

void HostList::store()
{
    QStringList discovered;
    for (const Service& service : m_Services)
        if (!service.host.isEmpty())
            discovered << service.host;
    // The exchange yields the former list in the same access that stores the new one. Only
    // differences are logged, since each report and each host found leads here.
    const QStringList former = m_Known.with([&](Known& known) { return std::exchange(known.discovered, discovered); });
    for (const QString& host : discovered)
        if (!former.contains(host))
            Logger::log(4000, "Discovered client: %s", qPrintable(host));
    for (const QString& host : former)
        if (!discovered.contains(host))
            Logger::log(4000, "Client has gone: %s", qPrintable(host));
}

} // namespace zeb::indentation
