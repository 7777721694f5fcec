/*
 * Resolves a service record to a port and host name, and to addresses if asked to.
 * resolveBonjourRecord() starts the operation, and bonjourResolveReply() stores the answer in
 * m_Service. From there finishConnect() is reached either directly or after a host lookup; it
 * publishes the service and queues cleanupResolve(), which ends the operation and emits ready().
 * One resolver handles one record at a time.
 */
#include "network/bonjourresolver.h"

#include "kernel/log/logger.h"

#include <QtEndian>

namespace zeb::io::network {

BonjourResolver::BonjourResolver(bool lookUpHostNames, QObject* parent)
    : QObject(parent)
    , m_LookUpHostNames(lookUpHostNames)
{
}

void BonjourResolver::resolveBonjourRecord(const BonjourRecord& record)
{
    if (m_Operation.isRunning()) {
        log::Logger::log(2000, "Resolve already in process");
        return;
    }
    // Sets the port back to -1, so that waitForResolve() cannot take the previous answer for this
    // one.
    m_Service = Service();
    const int startError = BonjourAdapter::getInstance()->DNSServiceResolve(
        m_Operation.reference(), 0, 0, record.serviceName.toUtf8().constData(),
        record.registeredType.toUtf8().constData(), record.replyDomain.toUtf8().constData(), bonjourResolveReply, this);
    m_LastError = m_Operation.watch(startError, [this] { bonjourSocketReadyRead(); });
    if (m_LastError != BonjourAdapter::NoError)
        emit error(m_LastError);
}

bool BonjourResolver::waitForResolve(int milliseconds)
{
    if (m_Service.port >= 0)
        return true;
    if (m_LastError == BonjourAdapter::NoError)
        waitForSignal(this, &BonjourResolver::ready, milliseconds);
    // After a timeout without a reply the port is still -1, which gives false.
    return m_Service.port > 0 && (!m_LookUpHostNames || m_Service.hostInfo.error() == QHostInfo::NoError);
}

const BonjourResolver::Service& BonjourResolver::lastResolvedService() const
{
    return m_Service;
}

QString BonjourResolver::errorText() const
{
    return BonjourAdapter::error2String(m_LastError);
}

void BonjourResolver::bonjourSocketReadyRead()
{
    const int replyError = m_Operation.processReply();
    if (replyError != BonjourAdapter::NoError)
        m_LastError = replyError;
    if (m_LastError != BonjourAdapter::NoError)
        emit error(m_LastError);
}

void BonjourResolver::cleanupResolve()
{
    // Stopping comes before ready(), whose listeners may start the next record at once and would
    // be turned away while the operation is running.
    m_Operation.stop();
    emit ready();
}

void BonjourResolver::finishConnect(const QHostInfo& hostInfo)
{
    m_Service.hostInfo = hostInfo;
    emit recordResolved(m_Service);
    // Not at once: the library may still be in the call that brought the reply.
    QMetaObject::invokeMethod(this, &BonjourResolver::cleanupResolve, Qt::QueuedConnection);
}

void BonjourResolver::bonjourResolveReply(void*, std::uint32_t, std::uint32_t, std::int32_t error, const char*,
                                          const char* hostTarget, std::uint16_t port, std::uint16_t,
                                          const unsigned char*, void* context)
{
    auto* resolver = static_cast<BonjourResolver*>(context);
    if (error != BonjourAdapter::NoError) {
        resolver->m_LastError = error;
        emit resolver->error(error);
        return;
    }
    // Arrives in network byte order: the bytes 0x1F 0x90 are port 8080.
    resolver->m_Service.port = qFromBigEndian(port);
    resolver->m_Service.hostTarget = QString::fromUtf8(hostTarget);
    // The lookup returns at once and delivers its result through the event loop. The resolver is
    // its context object, so nothing is called once that has been deleted.
    if (resolver->m_LookUpHostNames)
        QHostInfo::lookupHost(resolver->m_Service.hostTarget, resolver, &BonjourResolver::finishConnect);
    else
        resolver->finishConnect(QHostInfo());
}

} // namespace zeb::io::network
