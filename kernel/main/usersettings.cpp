/*
 * Opens the user's settings, from a file chosen at startup or else from the place that follows
 * from the organization and application names, and writes to them.
 */
#include "kernel/main/usersettings.h"

#include "kernel/io/settingsformat.h"
#include "kernel/main/overseer.h"

#include <QCoreApplication>
#include <QFileInfo>

namespace zeb::main::usersettings {

namespace {

QString& chosenFile()
{
    static QString path;
    return path;
}

} // namespace

void setFile(const QString& path)
{
    // Kept as an absolute path, so that a later change of the working directory does not lead to
    // another file.
    chosenFile() = QFileInfo(path).absoluteFilePath();
}

std::unique_ptr<QSettings> open()
{
    const QSettings::Format format = zeb::io::getSettingsFormat();
    if (!chosenFile().isEmpty())
        return std::make_unique<QSettings>(chosenFile(), format);
    return std::make_unique<QSettings>(format, QSettings::UserScope, QCoreApplication::organizationName(),
                                       QCoreApplication::applicationName());
}

void remember(const QString& key, const QVariant& value)
{
    if (QSettings* const settings = Overseer::getQSettings(); settings->isWritable())
        settings->setValue(key, value);
}

/// Through an object of its own, since the others also tell of failures that have been made good.
bool store()
{
    const std::unique_ptr<QSettings> settings = open();
    // The status is asked only after sync(), since setValue() alone may leave a change in memory,
    // where a failure to write does not show yet.
    settings->sync();
    return settings->status() == QSettings::NoError;
}

} // namespace zeb::main::usersettings
