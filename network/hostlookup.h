#pragma once

#include <QHostInfo>

#include <atomic>

namespace zeb::io::network {

/// Looks up the addresses of a name, or the name of an address, like QHostInfo::fromName().
///
/// The abort flag may be set from any thread and ends the wait soon; the result is then an error.
QHostInfo lookUpHost(const QString& host, const std::atomic<bool>& abort);
/// Looks up all hosts at the same time. What is not known when the time is up, has failed.
QList<QHostInfo> lookUpHosts(const QStringList& hosts, int milliseconds, const std::atomic<bool>& abort);

} // namespace zeb::io::network
