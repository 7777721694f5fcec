/*
 * Resolves names and addresses with the system's blocking look-up, while the caller stays able to
 * stop waiting. startLookUp() gives each host a detached thread and returns a future for its
 * result. lookUpHosts() starts the threads for all hosts first and then collects the futures in
 * the order of the hosts, in short slices between which it checks the abort flag and the common
 * deadline. A failure of the look-up comes back as a QHostInfo with an error and a text, so the
 * list has one entry for each host.
 */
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

// A link-local IPv6 address such as fe80::1 can only be reached together with its interface, so a
// scope other than zero is added as a number.
QHostAddress addressOf(const addrinfo& entry)
{
    QHostAddress address(entry.ai_addr);
    if (entry.ai_family == AF_INET6)
        if (const auto scope = reinterpret_cast<const sockaddr_in6*>(entry.ai_addr)->sin6_scope_id)
            address.setScopeId(QString::number(scope));
    return address;
}

/// The system's own look-up, which takes as long as it likes.
QHostInfo lookUp(const QString& host, const QByteArray& name, bool isAddress)
{
    addrinfo hints = {};
    // Without a socket type, getaddrinfo() would list the same address once for each type.
    hints.ai_socktype = SOCK_STREAM;
    // A literal address is only parsed, which asks no name server.
    hints.ai_flags = isAddress ? AI_NUMERICHOST : AI_ADDRCONFIG;
    addrinfo* found = nullptr;
    if (const int error = getaddrinfo(name.constData(), nullptr, &hints, &found))
        return failure(QString::fromUtf8(gai_strerror(error)));
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);

    QList<QHostAddress> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next)
        addresses << addressOf(*entry);
    QHostInfo info;
    info.setAddresses(addresses);
    info.setHostName(host);
    char known[NI_MAXHOST];
    // With flags of 0, an address without a name yields its numeric form and no error.
    if (isAddress && getnameinfo(found->ai_addr, found->ai_addrlen, known, sizeof known, nullptr, 0, 0) == 0)
        info.setHostName(QString::fromUtf8(known));
    return info;
}

/// Nothing ends the system's look-up early, so it is left to itself when the time is up. It touches
/// nothing of Qt that is gone when the program ends meanwhile.
std::future<QHostInfo> startLookUp(const QString& host)
{
    const bool isAddress = !QHostAddress(host).isNull();
    const QByteArray name = isAddress ? host.toLatin1() : QUrl::toAce(host);
    // Captures copies, because the thread may outlive the caller. QUrl::toAce() returns an empty
    // name for an invalid host, which fails here without asking the system.
    std::packaged_task<QHostInfo()> task(
        [=] { return name.isEmpty() ? failure("Invalid hostname") : lookUp(host, name, isAddress); });
    std::future<QHostInfo> result = task.get_future();
    // The future of a packaged_task does not wait in its destructor, unlike that of std::async(),
    // so the caller can drop it while the thread still runs.
    std::thread(std::move(task)).detach();
    return result;
}

bool isReady(const std::future<QHostInfo>& lookUp)
{
    return lookUp.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

} // namespace

QHostInfo lookUpHost(const QString& host, const std::atomic<bool>& abort)
{
    // The largest int is about 24.8 days in milliseconds, so in practice only an answer or the
    // abort flag ends the wait.
    return lookUpHosts({host}, std::numeric_limits<int>::max(), abort).first();
}

QList<QHostInfo> lookUpHosts(const QStringList& hosts, int milliseconds, const std::atomic<bool>& abort)
{
    std::vector<std::future<QHostInfo>> lookUps;
    for (const QString& host : hosts)
        lookUps.push_back(startLookUp(host));
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    QList<QHostInfo> results;
    for (std::future<QHostInfo>& lookUp : lookUps) {
        const auto isAwaited = [&] { return std::chrono::steady_clock::now() < end && !abort; };
        // The wait comes before the check, so each host gets at least one slice even when the time
        // is up: three silent hosts and 1000 ms take up to about 1150 ms.
        while (lookUp.wait_for(WaitSlice) != std::future_status::ready && isAwaited())
            ;
        results << (isReady(lookUp) ? lookUp.get() : failure("The look-up was given up"));
    }
    return results;
}

} // namespace zeb::io::network
