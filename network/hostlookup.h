#pragma once

#include <QHostInfo>

namespace zeb::io::network {

/// Looks up the addresses of a name, or the name of an address, like QHostInfo::fromName().
///
/// The abort flag may be set from any thread and ends the wait soon; the result is then an error.
QHostInfo lookUpHost(const QString& host, const bool& abort);

} // namespace zeb::io::network
