#pragma once

#include <QIODevice>
#include <QStringList>

#include <atomic>
#include <memory>

namespace zeb::io {

/// A tar archive over a device, such as a ZGZFile or a QBuffer. Any thread. Names are UTF-8 of any
/// length and never become paths on disk; a damaged archive gives false or null.
class ZTarFile
{
public:
    /// Does not own the device.
    explicit ZTarFile(QIODevice* device);
    /// Closes.
    ~ZTarFile();
    ZTarFile(const ZTarFile&) = delete;
    ZTarFile& operator=(const ZTarFile&) = delete;

    /// Reading, writing or both; opens the device too.
    bool open(QIODevice::OpenMode mode);
    /// Finishes the archive and closes the device; false when anything could not be written.
    bool close();

    /// Stores the whole content from its beginning, wherever it stands; neither closes nor keeps it.
    /// Stops when abort turns true.
    bool addFile(QIODevice* content, const QString& name, const std::atomic<bool>& abort = false);
    /// A new open, seekable device that the caller deletes; null when there is no such entry.
    QIODevice* getFile(const QString& name);
    bool fileExists(const QString& name);
    /// The names that getFile() finds, sorted.
    QStringList getNames() const;

private:
    struct Private;
    std::unique_ptr<Private> mp_Private;
};

} // namespace zeb::io
