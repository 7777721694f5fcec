#pragma once

#include <QMetaType>
#include <QString>

namespace zeb::io::network {

/// Names a service on the local network.
struct BonjourRecord
{
    BonjourRecord() = default;
    BonjourRecord(const QString& serviceName, const QString& registeredType, const QString& replyDomain)
        : serviceName(serviceName)
        , registeredType(registeredType)
        , replyDomain(replyDomain)
    {
    }
    /// From UTF-8; null gives an empty field.
    BonjourRecord(const char* serviceName, const char* registeredType, const char* replyDomain)
        : serviceName(QString::fromUtf8(serviceName))
        , registeredType(QString::fromUtf8(registeredType))
        , replyDomain(QString::fromUtf8(replyDomain))
    {
    }

    bool operator==(const BonjourRecord& other) const
    {
        return serviceName == other.serviceName && registeredType == other.registeredType &&
               replyDomain == other.replyDomain;
    }

    QString serviceName;
    QString registeredType; ///< such as "_http._tcp"
    QString replyDomain;    ///< empty for the default domains
};

} // namespace zeb::io::network

Q_DECLARE_METATYPE(zeb::io::network::BonjourRecord)
