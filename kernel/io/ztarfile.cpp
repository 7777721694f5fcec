/*
 * Keeps an index of the files in a tar archive and reads and writes their content through one
 * shared device. Opening walks the headers and records where each file's content lies; addFile()
 * appends behind the last entry and close() puts the end mark there. Entry devices hold the shared
 * Archive, not the ZTarFile, and find its device null once it is closed. After opening, one mutex
 * covers the position of the device, so each seek stays together with the read or write that
 * follows it.
 */
#include "kernel/io/ztarfile.h"

#include "kernel/io/tarheader.h"
#include "kernel/io/zgzfile.h"

#include <QBuffer>
#include <QHash>

#include <mutex>

namespace zeb::io {

namespace {

constexpr qint64 ChunkSize = 1024 * 1024;

/// Longer than any name or extension in use.
constexpr qint64 LongestExtension = 1024 * 1024;

// The content alone, without header and padding, as an offset in the device.
struct Range
{
    qint64 begin;
    qint64 size;
};

/// Shared by the archive and the devices of its entries, which may outlive it.
struct Archive
{
    std::mutex mutex;
    QIODevice* device = nullptr; ///< null once closed
    QHash<QString, Range> files;
    qint64 end = 0; ///< where the next entry begins
    bool failed = false;

    bool readHeaders();
    bool readExtension(const TarHeader& header, TarExtension& extension);
    bool write(const QByteArray& bytes);
    bool writeContent(QIODevice& content, const std::atomic<bool>& abort);
};

class EntryDevice : public QIODevice
{
public:
    EntryDevice(std::shared_ptr<Archive> archive, Range range)
        : mp_Archive(std::move(archive))
        , m_Range(range)
    {
        open(ReadOnly);
    }

    qint64 size() const override { return m_Range.size; }

protected:
    qint64 readData(char* data, qint64 size) override
    {
        const std::lock_guard lock(mp_Archive->mutex);
        QIODevice* device = mp_Archive->device;
        if (!device || !device->seek(m_Range.begin + pos()))
            return -1;
        // Never reads into the padding or the next entry; at the end it asks for 0 bytes.
        return device->read(data, std::clamp<qint64>(m_Range.size - pos(), 0, size));
    }

    qint64 writeData(const char*, qint64) override { return -1; }

private:
    const std::shared_ptr<Archive> mp_Archive;
    const Range m_Range;
};

/// False when the archive is damaged or cut off.
bool Archive::readHeaders()
{
    const qint64 deviceSize = device->size();
    TarExtension extension;
    while (end < deviceSize) {
        const QByteArray block = device->seek(end) ? device->read(TarHeader::BlockSize) : QByteArray();
        // The position in end stays at the mark, so a file added later overwrites it.
        if (block == QByteArray(TarHeader::BlockSize, '\0'))
            return true;
        std::optional<TarHeader> header = TarHeader::read(block);
        if (!header)
            return false;
        const qint64 begin = end + TarHeader::BlockSize;
        const bool describesNext = header->type == TarHeader::Extension || header->type == TarHeader::LongName;
        // Before the size is used: a huge size may stand only in the extension, and the next
        // header is found by it.
        if (!describesNext)
            extension.applyTo(*header);
        const qint64 size = header->hasContent() ? header->size : 0;
        // An extension's size has not been through TarHeader::read(), so it may be negative. The
        // subtraction cannot overflow, as begin plus size could.
        if (size < 0 || size > deviceSize - begin)
            return false;

        // Several extensions may stand before an entry, so they add up until it has used them.
        if (!describesNext)
            extension = {};
        else if (!readExtension(*header, extension))
            return false;
        // Of two files with one name the later one counts, as when it is added again.
        if (header->isFile())
            files[header->name] = {begin, size};
        end = begin + TarHeader::roundedUp(size);
    }
    // Without its end mark an archive may have lost whole entries.
    return deviceSize == 0;
}

/// Reads the content that follows the header.
bool Archive::readExtension(const TarHeader& header, TarExtension& extension)
{
    // Continues right behind the header block, where readHeaders() has left the device.
    const QByteArray content = header.size <= LongestExtension ? device->read(header.size) : QByteArray();
    if (content.size() != header.size)
        return false;
    // Taking the pointer stops at the null that ends such a name.
    if (header.type == TarHeader::LongName)
        extension.name = QString::fromUtf8(content.constData());
    else
        extension.read(content);
    return true;
}

bool Archive::write(const QByteArray& bytes)
{
    if (device->write(bytes) != bytes.size())
        failed = true;
    return !failed;
}

bool Archive::writeContent(QIODevice& content, const std::atomic<bool>& abort)
{
    const qint64 size = content.size();
    for (qint64 left = size; left > 0;) {
        const QByteArray chunk = content.read(std::min(left, ChunkSize));
        // The header has already told the size, so content that runs short is a failure.
        if (chunk.isEmpty() || abort || !write(chunk))
            return false;
        left -= chunk.size();
    }
    // 1300 bytes take three blocks of 512, so 236 nulls follow.
    return write(QByteArray(int(TarHeader::roundedUp(size) - size), '\0'));
}

} // namespace

struct ZTarFile::Private
{
    QIODevice* device;
    std::shared_ptr<Archive> archive = std::make_shared<Archive>();
};

ZTarFile::ZTarFile(QIODevice* device)
    : mp_Private(std::make_unique<Private>())
{
    mp_Private->device = device;
}

ZTarFile::~ZTarFile()
{
    close();
}

bool ZTarFile::open(QIODevice::OpenMode mode)
{
    QIODevice* device = mp_Private->device;
    if (mp_Private->archive->device)
        return false;
    // Only pure writing begins anew; with reading too, the entries found on the device stay and
    // more are added.
    const bool begins = (mode & QIODevice::ReadWrite) == QIODevice::WriteOnly;
    if (!device->open(begins ? mode | QIODevice::Truncate : mode))
        return false;
    // A new one for each opening: devices from an earlier one keep theirs, closed, and cannot read
    // this.
    mp_Private->archive = std::make_shared<Archive>();
    mp_Private->archive->device = device;
    if (begins || mp_Private->archive->readHeaders())
        return true;
    mp_Private->archive->device = nullptr;
    device->close();
    return false;
}

bool ZTarFile::close()
{
    Archive& archive = *mp_Private->archive;
    const std::lock_guard lock(archive.mutex);
    if (!archive.device)
        return false;
    if (archive.device->isWritable()) {
        const QByteArray endMark(2 * TarHeader::BlockSize, '\0');
        archive.failed |= !archive.device->seek(archive.end) || !archive.write(endMark);
    }
    archive.device->close();
    // Asked after closing, when a ZGZFile has finished its blocks.
    const auto* gzip = qobject_cast<ZGZFile*>(archive.device);
    archive.device = nullptr;
    return !archive.failed && !(gzip && gzip->hasError());
}

bool ZTarFile::addFile(QIODevice* content, const QString& name, const std::atomic<bool>& abort)
{
    // A buffer that was opened for writing only can be stored too.
    QBuffer readable;
    if (const auto* buffer = qobject_cast<QBuffer*>(content)) {
        readable.setData(buffer->data());
        readable.open(QIODevice::ReadOnly);
        content = &readable;
    }

    Archive& archive = *mp_Private->archive;
    const std::lock_guard lock(archive.mutex);
    if (!archive.device || !archive.device->isWritable())
        return false;
    const qint64 size = content->size();
    const QByteArray header = TarHeader::written(name, size);
    if (!content->seek(0) || !archive.device->seek(archive.end) || !archive.write(header) ||
        !archive.writeContent(*content, abort)) {
        // An abort leaves the archive usable: end has not moved, so the next file or the end mark
        // overwrites the partial entry.
        archive.failed |= !abort;
        return false;
    }
    const qint64 begin = archive.end + header.size();
    archive.files[name] = {begin, size};
    archive.end = begin + TarHeader::roundedUp(size);
    return true;
}

QIODevice* ZTarFile::getFile(const QString& name)
{
    const std::lock_guard lock(mp_Private->archive->mutex);
    const QHash<QString, Range>& files = mp_Private->archive->files;
    const auto file = files.find(name);
    // After close() the names are still known, but nothing can be read.
    const bool readable = mp_Private->archive->device && mp_Private->archive->device->isReadable();
    return readable && file != files.end() ? new EntryDevice(mp_Private->archive, *file) : nullptr;
}

bool ZTarFile::fileExists(const QString& name)
{
    const std::lock_guard lock(mp_Private->archive->mutex);
    return mp_Private->archive->files.contains(name);
}

QStringList ZTarFile::getNames() const
{
    const std::lock_guard lock(mp_Private->archive->mutex);
    QStringList names = mp_Private->archive->files.keys();
    names.sort();
    return names;
}

} // namespace zeb::io
