#pragma once

#include "kernel/main/overseer.h"

#include <QSettings>

#include <memory>

namespace zeb::main {

/// One of the user's settings, named once for all that read, change or show it. Any thread.
template <class T>
struct UserSetting
{
    using Type = T;
    /// The page of the settings view that shows it.
    static constexpr char Page[] = "Global";

    const char* key;
    T defaultValue;

    /// What does not convert reads as T().
    T read() const { return readOr(defaultValue); }
    /// For a reader to whom a value that is not there means something else.
    T readOr(const T& missing) const { return zebSettings()->value(key, missing).template value<T>(); }
    void write(const T& value) const { zebSettings()->setValue(key, value); }
};

/// A switch that stands in the file as 1 or 0 instead of true or false.
struct NumberedSwitch : UserSetting<bool>
{
    void write(bool isOn) const { zebSettings()->setValue(key, int(isOn)); }
};

/// Whether the program asks before something is lost.
inline constexpr NumberedSwitch AsksBeforeLoss{{"settings/minorsecurityquestions", true}};
/// "." or ",", in the numbers of exported files.
inline const UserSetting<QString> DecimalDelimiter{"settings/setdecimaldelimiter", "."};

/// The file in which the program keeps what the user has set. Any thread.
namespace usersettings {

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

} // namespace usersettings

} // namespace zeb::main
