#include "kernel/io/temporaryfile.h"

#include "kernel/log/warn.h"

#include <QDir>

namespace zeb::io {

namespace {

constexpr zeb::log::Warner warn("io/temporaryfile.cpp");

} // namespace

TemporaryFile::~TemporaryFile()
{
    note(error() == NoError);
    if (!m_Failure.isEmpty())
        warn(QString("Couldn't write into the temporary directory '%1': %2").arg(QDir::tempPath(), m_Failure));
}

bool TemporaryFile::open()
{
    return note(QTemporaryFile::open());
}

bool TemporaryFile::flush()
{
    return note(QTemporaryFile::flush());
}

qint64 TemporaryFile::writeData(const char* data, qint64 size)
{
    const qint64 written = QTemporaryFile::writeData(data, size);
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

} // namespace zeb::io
