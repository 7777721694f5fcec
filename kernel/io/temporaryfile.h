#pragma once

#include <QTemporaryFile>

namespace zeb::io {

/// A file in the temporary directory. When it could not be made or written, a warning names that
/// directory at its end: the user would look for the fault on the disk of the project otherwise.
class TemporaryFile : public QTemporaryFile
{
public:
    using QTemporaryFile::QTemporaryFile;
    ~TemporaryFile() override;

    bool open();
    bool flush();

protected:
    qint64 writeData(const char* data, qint64 size) override;

private:
    bool note(bool hasSucceeded);

    /// The first one; later calls clear that of the device.
    QString m_Failure;
};

} // namespace zeb::io
