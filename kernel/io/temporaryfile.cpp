/*
 * Makes scratch files that have no name on disk, so the system frees them once the last descriptor
 * is closed. open() creates such a file and adopt() removes the name of an existing one; both,
 * like writing and flushing, report to note(), which keeps the first failure until the destructor
 * turns it into one warning.
 */
#include "kernel/io/temporaryfile.h"

#include "kernel/log/warn.h"

#include <QDir>
#include <QFileInfo>
#include <QStorageInfo>

#include <fcntl.h>
#include <unistd.h>

using zeb::log::warn;

namespace zeb::io {

namespace {

constexpr char OpenFiles[] = "/proc/self/fd/";

int openNameless(const QByteArray& folder)
{
    const int descriptor = ::open(folder.constData(), O_TMPFILE | O_RDWR | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (descriptor >= 0)
        return descriptor;
    // Not every file system has such files.
    QByteArray path = folder + "/zeb_tmp_XXXXXX";
    // Replaces the X's in place, so path then holds the real name for unlink().
    const int named = ::mkostemp(path.data(), O_CLOEXEC);
    if (named >= 0)
        ::unlink(path.constData());
    return named;
}

} // namespace

QString TemporaryFile::getFolder()
{
    const QString wanted = QDir::tempPath();
    return QFileInfo(wanted).isDir() ? wanted : QStringLiteral("/tmp");
}

TemporaryFile::~TemporaryFile()
{
    // Catches an error of the device that no call here has noted, such as one of reading.
    note(error() == NoError);
    if (!m_Failure.isEmpty())
        warn(QString("Couldn't write into the temporary directory '%1': %2").arg(getFolder(), m_Failure));
}

bool TemporaryFile::open()
{
    const int descriptor = openNameless(encodeName(getFolder()));
    if (descriptor < 0)
        setErrorString(qt_error_string());
    return note(descriptor >= 0 && QFile::open(descriptor, ReadWrite, AutoCloseHandle));
}

bool TemporaryFile::adopt(const QString& path)
{
    setFileName(path);
    const bool isOpen = note(QFile::open(ReadOnly));
    // An open file stays readable without its name. The static remove() is meant: the one without
    // a path would close this device.
    QFile::remove(path);
    return isOpen;
}

bool TemporaryFile::flush()
{
    return note(QFile::flush());
}

qint64 TemporaryFile::writeData(const char* data, qint64 size)
{
    const qint64 written = QFile::writeData(data, size);
    note(written == size);
    return written;
}

bool TemporaryFile::note(bool hasSucceeded)
{
    // A write that succeeds in part leaves the device without an error of its own.
    if (!hasSucceeded && m_Failure.isEmpty())
        m_Failure = error() == NoError ? qt_error_string() : errorString();
    return hasSucceeded;
}

QString TemporaryFile::getPath() const
{
    return OpenFiles + QString::number(handle());
}

qint64 TemporaryFile::getRoom()
{
    return QStorageInfo(getFolder()).bytesAvailable();
}

bool TemporaryFile::isPath(const QString& path)
{
    return path.startsWith(OpenFiles);
}

} // namespace zeb::io
