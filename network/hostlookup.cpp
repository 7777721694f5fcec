#include "network/hostlookup.h"

#include <QUrl>

#include <netdb.h>

#include <chrono>
#include <future>
#include <thread>

namespace zeb::io::network {

namespace {

/// Decides how soon an abort is noticed.
constexpr std::chrono::milliseconds WaitSlice(50);

QHostInfo failure(const QString& text)
{
    QHostInfo info;
    info.setError(QHostInfo::HostNotFound);
    info.setErrorString(text);
    return info;
}

QHostAddress addressOf(const addrinfo& entry)
{
    QHostAddress address(entry.ai_addr);
    if (entry.ai_family == AF_INET6)
        if (const auto scope = reinterpret_cast<const sockaddr_in6*>(entry.ai_addr)->sin6_scope_id)
            address.setScopeId(QString::number(scope));
    return address;
}

/// The system's own look-up, which takes as long as it likes.
QHostInfo lookUp(const QByteArray& host)
{
    addrinfo hints = {};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = AI_ADDRCONFIG;
    addrinfo* found = nullptr;
    if (const int error = getaddrinfo(host.constData(), nullptr, &hints, &found))
        return failure(QString::fromLocal8Bit(gai_strerror(error)));
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);

    QList<QHostAddress> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next)
        addresses << addressOf(*entry);
    QHostInfo info;
    info.setHostName(QString::fromLatin1(host));
    info.setAddresses(addresses);
    char name[NI_MAXHOST];
    if (!QHostAddress(info.hostName()).isNull() &&
        getnameinfo(found->ai_addr, found->ai_addrlen, name, sizeof name, nullptr, 0, 0) == 0)
        info.setHostName(QString::fromLatin1(name));
    return info;
}

} // namespace

QHostInfo lookUpHost(const QString& host, const bool& abort)
{
    const QByteArray name = QHostAddress(host).isNull() ? QUrl::toAce(host) : host.toLatin1();
    if (name.isEmpty())
        return failure("Invalid hostname");
    // Nothing ends the system's look-up early, so after an abort it is left to itself. It touches nothing
    // of Qt that is gone when the program ends meanwhile.
    std::packaged_task<QHostInfo()> task([name] { return lookUp(name); });
    std::future<QHostInfo> result = task.get_future();
    std::thread(std::move(task)).detach();
    while (result.wait_for(WaitSlice) != std::future_status::ready)
        if (__atomic_load_n(&abort, __ATOMIC_RELAXED))
            return failure("The look-up was aborted");
    return result.get();
}

} // namespace zeb::io::network
