#pragma once

#include <QFile>

namespace zeb::io {

/// A file in the temporary directory that no folder lists: nothing is left of it, whatever ends the program. When it
/// could not be made or written, a warning names that directory at its end: the user would look for the fault on the
/// disk of the project otherwise.
class TemporaryFile : public QFile
{
public:
    TemporaryFile() = default;
    ~TemporaryFile() override;

    /// The temporary directory: that of TMPDIR, or the usual one where that is gone, as after a clean-up.
    static QString getFolder();

    /// For reading and writing.
    bool open();
    /// Takes over a file that another object has written there.
    bool adopt(const QString& path);
    bool flush();

    /// The path by which this program can open the file once more, as long as it is open.
    QString getPath() const;
    static bool isPath(const QString& path);
    /// How much the temporary directory can still take, in bytes.
    static qint64 getRoom();

protected:
    qint64 writeData(const char* data, qint64 size) override;

private:
    bool note(bool hasSucceeded);

    /// The first failure: later calls clear the error of the device.
    QString m_Failure;
};

} // namespace zeb::io
