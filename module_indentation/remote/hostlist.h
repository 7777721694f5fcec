#pragma once

#include "kernel/util/guarded.h"
#include "network/bonjourbrowser.h"

#include <QStringList>

#include <atomic>
#include <chrono>
#include <list>
#include <memory>
#include <optional>

namespace zeb::indentation {

/// An entry such as "lab-pc" or "lab-pc:7000".
struct Host
{
    /// Without a number after the last colon, it is all name and has the other port.
    static Host read(const QString& entry, int otherPort);

    QString name;
    int port;
};

/// The programs that a job can be shared with: those that the user lists, and those that are found on the
/// local network.
///
/// It lives on a thread that may wait for the discovery daemon. Its functions may be called on any, where nothing else
/// is said, and wait for nothing.
class HostList : public QObject
{
    Q_OBJECT
public:
    /// The service by which the programs find each other.
    static const QString ServiceType;

    explicit HostList(QObject* parent = nullptr);

    /// An entry without a port has that of this program.
    void configure(const QStringList& entries, int ownPort, bool discover);
    /// Looks for hosts on the local network from now on, as long as that is wanted.
    void search();
    /// Whether the search has only begun, so that hosts are still being found.
    bool isSearchNew() const;

    /// The listed hosts before the discovered ones, without those that have an impossible port.
    QStringList getHosts() const;
    /// Names every host in one way and once, in the order of the names. An entry whose host is not known within
    /// two seconds, or before an abort, stays as it is.
    void removeDuplicateHosts(QStringList& hosts, const std::atomic<bool>& abort) const;

public slots:
    /// This program is no host for itself. On the thread of this object, as what follows.
    void setOwnService(const QString& name);
    void bonjourRecordsChanged(zeb::io::network::BonjourBrowser::BonjourRecordList records);

private:
    using BonjourRecord = zeb::io::network::BonjourRecord;
    using Clock = std::chrono::steady_clock;

    struct Known
    {
        QStringList listed;
        QStringList discovered;
        int ownPort = 0;
        bool discover = false;
        /// None before the first search.
        std::optional<Clock::time_point> searchBegin;
    };
    struct Service
    {
        BonjourRecord record;
        /// Empty until it is known.
        QString host;
        int lookUps = 0;
        /// What the look-up consists of, while it lasts.
        std::unique_ptr<QObject> lookUp;
    };

    void update();
    void startBonjourBrowsing();
    void stopBonjourBrowsing();
    void lookUpNext();
    void lookUp(Service& service);
    void store();

    zeb::util::Guarded<Known> m_Known;
    std::atomic<bool> m_IsUpdateDue{false};
    QString m_OwnService;
    zeb::io::network::BonjourBrowser* mp_Browser = nullptr;
    /// Those of the newest report, in the order in which they came.
    std::list<Service> m_Services;
};

} // namespace zeb::indentation
