#pragma once

#include "network/bonjouradapter.h"
#include "network/bonjourrecord.h"
#include "network/serviceoperation.h"

#include <QList>
#include <QObject>

namespace zeb::io::network {

/// Keeps the list of the services of one type on the local network.
///
/// Needs a thread that processes events.
class BonjourBrowser : public QObject
{
    Q_OBJECT
public:
    using BonjourRecordList = QList<BonjourRecord>;

    explicit BonjourBrowser(QObject* parent = nullptr);

    BonjourRecordList currentRecords() const;
    QString serviceType() const;

public slots:
    void browseForServiceType(const QString& serviceType);

signals:
    void currentBonjourRecordsChanged(zeb::io::network::BonjourBrowser::BonjourRecordList records);
    void error(zeb::io::network::BonjourAdapter::DNSServiceErrorType error);

private slots:
    void bonjourSocketReadyRead();

private:
    static void bonjourBrowseReply(void* reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                   std::int32_t error, const char* name, const char* type, const char* domain,
                                   void* context);

    void count(const BonjourRecord& record, bool isAdded);

    ServiceOperation m_Operation;
    /// A service is reported, and reported gone, once for every way that leads to it.
    BonjourRecordList m_Reports;
    BonjourRecordList m_Records;
    QString m_ServiceType;
};

} // namespace zeb::io::network
