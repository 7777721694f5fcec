/*
 * Registers one service with the discovery daemon and keeps the record that comes back.
 * registerService() only starts the operation; the outcome arrives later, when
 * bonjourSocketReadyRead() has the reply processed and the library calls bonjourRegisterService().
 * m_LastError and m_Registered carry that outcome to waitForServiceRegister() and errorText().
 */
#include "network/bonjourregistrar.h"

#include "kernel/log/logger.h"

#include <QtEndian>

namespace zeb::io::network {

namespace {

// Counted in bytes of UTF-8, so an umlaut takes two.
constexpr int LongestServiceName = 63;

} // namespace

BonjourRegistrar::BonjourRegistrar(QObject* parent)
    : QObject(parent)
{
}

void BonjourRegistrar::registerService(const BonjourRecord& record, unsigned short port)
{
    if (m_Operation.isRunning()) {
        log::Logger::log(2000, "Already registered a service.");
        return;
    }
    const QByteArray name = record.serviceName.toUtf8();
    // Only a warning: the name is still passed on in full.
    if (name.size() > LongestServiceName)
        log::Logger::log(2000, "Servicename is to long, %d > 63", name.size());

    // Held in a variable because the call below uses its pointer. An empty domain is passed as
    // null, which asks the library for the default domains.
    const QByteArray domain = record.replyDomain.toUtf8();
    // The library expects the port in network byte order: 80, or 0x0050, becomes 0x5000 on a
    // little-endian machine.
    const int startError = BonjourAdapter::getInstance()->DNSServiceRegister(
        m_Operation.reference(), 0, 0, name.constData(), record.registeredType.toUtf8().constData(),
        domain.isEmpty() ? nullptr : domain.constData(), nullptr, qToBigEndian<quint16>(port), 0, nullptr,
        bonjourRegisterService, this);
    m_LastError = m_Operation.watch(startError, [this] { bonjourSocketReadyRead(); });
    if (m_LastError != BonjourAdapter::NoError)
        emit error(m_LastError);
}

bool BonjourRegistrar::waitForServiceRegister(int milliseconds)
{
    // After a failed start there is no reply to wait for, so this returns at once.
    if (!m_Registered && m_LastError == BonjourAdapter::NoError)
        waitForSignal(this, &BonjourRegistrar::serviceRegistered, milliseconds);
    return m_Registered;
}

BonjourRecord BonjourRegistrar::registeredRecord() const
{
    return m_Record;
}

QString BonjourRegistrar::errorText() const
{
    return BonjourAdapter::error2String(m_LastError);
}

void BonjourRegistrar::bonjourSocketReadyRead()
{
    const int replyError = m_Operation.processReply();
    if (replyError == BonjourAdapter::NoError)
        return;
    m_LastError = replyError;
    emit error(replyError);
}

void BonjourRegistrar::bonjourRegisterService(void*, std::uint32_t, std::int32_t error, const char* name,
                                              const char* type, const char* domain, void* context)
{
    auto* registrar = static_cast<BonjourRegistrar*>(context);
    registrar->m_LastError = error;
    if (error != BonjourAdapter::NoError) {
        emit registrar->error(error);
        return;
    }
    registrar->m_Record = BonjourRecord(name, type, domain);
    registrar->m_Registered = true;
    emit registrar->serviceRegistered(registrar->m_Record);
}

} // namespace zeb::io::network
