#pragma once

#include "kernel/util/guarded.h"
#include "network/bonjourbrowser.h"

#include <QMap>
#include <QStringList>

#include <atomic>
#include <memory>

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
/// Made on the application thread; its functions may be called on any, where nothing else is said.
class HostList : public QObject
{
    Q_OBJECT
public:
    /// The service by which the programs find each other.
    static const QString ServiceType;

    explicit HostList(QObject* parent = nullptr);

    /// An entry without a port has that of this program.
    void configure(const QStringList& entries, int ownPort, bool discover);
    /// This program is no host for itself. On the application thread.
    void setOwnService(const QString& name);

    /// The listed hosts before the discovered ones, without those that have an impossible port.
    QStringList getHosts() const;
    /// Names every host in one way and once, in the order of the names. An entry whose host is not known within
    /// two seconds, or before an abort, stays as it is.
    void removeDuplicateHosts(QStringList& hosts, const std::atomic<bool>& abort) const;

public slots:
    /// On the application thread.
    void bonjourRecordsChanged(zeb::io::network::BonjourBrowser::BonjourRecordList records);

private:
    struct Known
    {
        QStringList listed;
        QStringList discovered;
        int ownPort = 0;
        bool discover = false;
    };

    void startBonjourBrowsing();
    void stopBonjourBrowsing();
    void resolve(const zeb::io::network::BonjourRecord& record, int index);
    void store(const QStringList& discovered);

    zeb::util::Guarded<Known> m_Known;
    QString m_OwnService;
    zeb::io::network::BonjourBrowser* mp_Browser = nullptr;
    /// Owns the resolvers of the newest report.
    std::unique_ptr<QObject> mp_Resolvers;
    /// In the order of that report.
    QMap<int, QString> m_Resolved;
    int m_Unresolved = 0;
};

} // namespace zeb::indentation
