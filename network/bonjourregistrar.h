#pragma once

#include "network/bonjouradapter.h"
#include "network/bonjourrecord.h"
#include "network/serviceoperation.h"

#include <QObject>

namespace zeb::io::network {

/// Announces one service on the local network for as long as it lives.
///
/// Needs a thread that processes events.
class BonjourRegistrar : public QObject
{
    Q_OBJECT
public:
    explicit BonjourRegistrar(QObject* parent = nullptr);

    void registerService(const BonjourRecord& record, unsigned short port);
    /// Processes events until the service is registered, an error comes or the time is up.
    bool waitForServiceRegister(int milliseconds);
    /// As announced: the name may have been changed to be unique.
    BonjourRecord registeredRecord() const;
    QString errorText() const;

signals:
    void error(zeb::io::network::BonjourAdapter::DNSServiceErrorType error);
    void serviceRegistered(zeb::io::network::BonjourRecord record);

private slots:
    void bonjourSocketReadyRead();

private:
    static void bonjourRegisterService(void* reference, std::uint32_t flags, std::int32_t error, const char* name,
                                       const char* type, const char* domain, void* context);

    ServiceOperation m_Operation;
    BonjourRecord m_Record;
    int m_LastError = BonjourAdapter::NoError;
    bool m_Registered = false;
};

} // namespace zeb::io::network
