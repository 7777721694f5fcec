/*
 * Frames are gathered in a chunk, a memory buffer or a temporary file, until it reaches the limit;
 * the next append() then hands it to the encoder and starts another. Because a full chunk waits
 * for that next frame, it can still be the one that finish() marks as last.
 */
#include "module_grab/chunkwriter.h"

#include "kernel/io/temporaryfile.h"
#include "kernel/log/warn.h"
#include "module_grab/hugepages.h"

#include <QBuffer>

#include <sys/sysinfo.h>

using zeb::log::warn;

namespace zeb::grab {

namespace {

/// What a QByteArray holds.
constexpr qint64 LargestBuffer = 2'000'000'000;

bool hasEnoughMemory(quint64 bytes)
{
    struct sysinfo system;
    // The sum is taken in 64 bits and in units of mem_unit bytes. When the system gives no answer,
    // memory counts as short and a file is used.
    return sysinfo(&system) == 0 && bytes < (quint64(system.freeram) + system.bufferram) * system.mem_unit;
}

std::unique_ptr<QIODevice> createBuffer(int capacity)
{
    try {
        auto buffer = std::make_unique<QBuffer>();
        // Reserving first means that appended frames need no reallocation, so the address given to
        // preferHugePages() stays that of the chunk.
        buffer->buffer().reserve(capacity);
        preferHugePages(buffer->buffer().constData(), capacity);
        buffer->open(QIODevice::ReadWrite);
        return buffer;
    } catch (const std::bad_alloc&) {
        warn("Couldn't create temporary buffer");
        return nullptr;
    }
}

std::unique_ptr<QIODevice> createFile()
{
    auto file = std::make_unique<zeb::io::TemporaryFile>();
    if (file->open())
        return file;
    warn("Couldn't open temporary file");
    return nullptr;
}

} // namespace

ChunkWriter::ChunkWriter(video::Encoder& encoder, const VideoSettings& settings)
    : m_Encoder(encoder)
    , m_Limit(settings.getChunkBytes())
    , m_UsesMemory(settings.useMemory)
{
}

bool ChunkWriter::append(const QImage& frame)
{
    if (m_Encoder.hasFailed() || (mp_Chunk && mp_Chunk->size() >= m_Limit && !handOver(false)))
        return false;
    const qint64 size = frame.sizeInBytes();
    if (!mp_Chunk)
        mp_Chunk = createChunkFile(size);
    if (!mp_Chunk)
        return false;

    const qint64 end = mp_Chunk->size() + size;
    mp_Chunk->write(reinterpret_cast<const char*>(frame.constBits()), size);
    // Asking a file for its size writes what it has buffered.
    if (const qint64 missing = std::min(size, end - mp_Chunk->size())) {
        warn(QObject::tr("Couldn't write %1 bytes to temporary file").arg(missing));
        mp_Chunk.reset();
        return false;
    }
    ++m_FrameCount;
    return true;
}

void ChunkWriter::finish()
{
    handOver(true);
}

std::unique_ptr<QIODevice> ChunkWriter::createChunkFile(qint64 frameSize) const
{
    // Rounds the limit up to whole frames: with a limit of 100 and frames of 30 bytes, 129 / 30 *
    // 30 gives 120. The frame size must not be 0.
    const qint64 fullSize = (m_Limit + frameSize - 1) / frameSize * frameSize;
    const bool staysInMemory = m_UsesMemory && fullSize <= LargestBuffer && hasEnoughMemory(fullSize);
    return staysInMemory ? createBuffer(int(fullSize)) : createFile();
}

bool ChunkWriter::handOver(bool last)
{
    // Leaves mp_Chunk empty whatever the outcome. An accepted chunk belongs to the encoder and is
    // released below; a refused one is deleted on return.
    std::unique_ptr<QIODevice> chunk = std::move(mp_Chunk);
    if (!m_Encoder.encodeVideoChunk(chunk.get(), last))
        return false;
    static_cast<void>(chunk.release());
    return true;
}

} // namespace zeb::grab
