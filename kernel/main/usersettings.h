#pragma once

#include <QSettings>

#include <memory>

/// The file in which the program keeps what the user has set. Any thread.
namespace zeb::main::usersettings {

/// Before the first setting is read: another file than the user's own.
void setFile(const QString& path);
/// All objects work on the same values.
std::unique_ptr<QSettings> open();
/// For what the program notes by itself, such as the last folder. Where no settings can be written, nobody misses it,
/// and a script is not to blame.
void remember(const QString& key, const QVariant& value);
/// Writes what any thread has changed, also those without an event loop. False when that fails; the file then stays as
/// it was, and the next call tries again.
bool store();

} // namespace zeb::main::usersettings
