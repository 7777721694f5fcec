#pragma once

#include "network/bonjouradapter.h"
#include "network/bonjourrecord.h"
#include "network/serviceoperation.h"

#include <QHostInfo>
#include <QObject>

namespace zeb::io::network {

/// Turns a service into its host and port.
///
/// Needs a thread that processes events.
class BonjourResolver : public QObject
{
    Q_OBJECT
public:
    struct Service
    {
        QHostInfo hostInfo; ///< addresses, only when host names are looked up
        int port = -1;
        QString hostTarget;
    };

    explicit BonjourResolver(bool lookUpHostNames, QObject* parent = nullptr);

    void resolveBonjourRecord(const BonjourRecord& record);
    /// Processes events until the service is resolved, an error comes or the time is up.
    bool waitForResolve(int milliseconds);
    const Service& lastResolvedService() const;
    QString errorText() const;

signals:
    void recordResolved(zeb::io::network::BonjourResolver::Service service);
    void error(zeb::io::network::BonjourAdapter::DNSServiceErrorType error);
    /// Another record may be resolved.
    void ready();

private slots:
    void bonjourSocketReadyRead();
    void cleanupResolve();
    void finishConnect(const QHostInfo& hostInfo);

private:
    static void bonjourResolveReply(void* reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                    std::int32_t error, const char* fullName, const char* hostTarget,
                                    std::uint16_t port, std::uint16_t txtLength, const unsigned char* txtRecord,
                                    void* context);

    bool m_LookUpHostNames;
    ServiceOperation m_Operation;
    int m_LastError = BonjourAdapter::NoError;
    Service m_Service;
};

} // namespace zeb::io::network

Q_DECLARE_METATYPE(zeb::io::network::BonjourResolver::Service)
