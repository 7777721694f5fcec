/*
 * Stores a stream of bytes as gzip blocks of 1 MiB and reaches any position in it. append()
 * collects bytes in m_Tail, pack() hands a full tail to a task, and storePacked() writes the
 * results to the file in their order. read() and truncate() first wait for all tasks, since a
 * block still in work is neither in m_Begins nor in the tail. Reading goes through block() and
 * unpack(), which keep recent blocks and unpack ahead. A tail that is not full reaches the file
 * only with finish().
 */
#include "kernel/io/gzipblocks.h"

#include <QtEndian>

#include <libdeflate.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <thread>

namespace zeb::io {

namespace {

constexpr int BlockSize = 1024 * 1024;

/// Deflated, with an extra field "Tb" of two numbers: the lengths of the packed block and of its content.
constexpr char HeaderBegin[] = {0x1f, char(0x8b), 8, 4, 0, 0, 0, 0, 0, char(0xff), 12, 0, 'T', 'b', 8, 0};
constexpr int HeaderBeginSize = sizeof(HeaderBegin);
constexpr int HeaderSize = HeaderBeginSize + 8;
constexpr int TrailerSize = 8;

/// The highest level that is worth its time: those above take up to five times as long and save nothing.
constexpr int HighestLevel = 6;

struct Lengths
{
    quint32 packed = 0;
    quint32 content = 0;
};

/// Both are 0 when the header is none of ours.
Lengths lengthsIn(const QByteArray& header)
{
    if (header.size() < HeaderSize || std::memcmp(header.constData(), HeaderBegin, HeaderBeginSize) != 0)
        return {};
    return {qFromLittleEndian<quint32>(header.constData() + HeaderBeginSize),
            qFromLittleEndian<quint32>(header.constData() + HeaderBeginSize + 4)};
}

// Puts its own header and trailer around a bare deflate stream, because the two lengths must stand
// in the extra field. Null when libdeflate gives no compressor or no output.
QByteArray packed(const QByteArray& content, int level)
{
    const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
        libdeflate_alloc_compressor(level), libdeflate_free_compressor);
    if (!compressor)
        return {};
    const std::size_t bound = libdeflate_deflate_compress_bound(compressor.get(), content.size());
    QByteArray block(HeaderSize + int(bound) + TrailerSize, Qt::Uninitialized);
    const int deflated = int(libdeflate_deflate_compress(compressor.get(), content.constData(), content.size(),
                                                         block.data() + HeaderSize, bound));
    if (deflated == 0)
        return {};
    block.resize(HeaderSize + deflated + TrailerSize);

    std::memcpy(block.data(), HeaderBegin, HeaderBeginSize);
    qToLittleEndian<quint32>(block.size(), block.data() + HeaderBeginSize);
    qToLittleEndian<quint32>(content.size(), block.data() + HeaderBeginSize + 4);
    char* trailer = block.data() + HeaderSize + deflated;
    qToLittleEndian<quint32>(libdeflate_crc32(0, content.constData(), content.size()), trailer);
    qToLittleEndian<quint32>(content.size(), trailer + 4);
    return block;
}

/// Null when the block is damaged.
QByteArray unpacked(const QByteArray& block)
{
    const Lengths lengths = lengthsIn(block);
    // Checked before the memory is taken, so a damaged length cannot ask for more than 1 MiB.
    if (lengths.content > BlockSize)
        return {};
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    QByteArray content(int(lengths.content), Qt::Uninitialized);
    // Without a place for the actual length, libdeflate demands exactly as many bytes as the
    // header told. It checks the CRC-32 as well.
    const bool whole =
        decompressor && libdeflate_gzip_decompress(decompressor.get(), block.constData(), block.size(), content.data(),
                                                   content.size(), nullptr) == LIBDEFLATE_SUCCESS;
    return whole ? content : QByteArray();
}

std::size_t blocksAtOnce()
{
    static const std::size_t cores = std::max(1u, std::thread::hardware_concurrency());
    return cores;
}

} // namespace

GzipBlocks::GzipBlocks(std::unique_ptr<QFile> openFile, int level)
    : mp_File(std::move(openFile))
    , m_Level(std::clamp(level, 0, HighestLevel))
{
}

bool GzipBlocks::load()
{
    const qint64 fileSize = mp_File->size();
    while (m_End < fileSize) {
        const Lengths lengths = mp_File->seek(m_End) ? lengthsIn(mp_File->read(HeaderSize)) : Lengths();
        const qint64 end = m_End + lengths.packed;
        // A foreign header gives 0 here, which would otherwise keep the loop at the same place
        // forever.
        const bool complete = lengths.packed > HeaderSize + TrailerSize && end <= fileSize;
        // Only the last block may be shorter, because read() finds a block by dividing the
        // position by BlockSize.
        if (!complete || (lengths.content != BlockSize && end != fileSize))
            return false;
        m_Begins.push_back(m_End);
        m_End = end;
    }
    if (m_Begins.empty())
        return false;

    // The last block becomes the tail again, full or not. It must be read before m_End moves,
    // which packedBlock() takes as its end. With blocks at 0, 500 and 900 in a file of 1000 bytes,
    // m_Begins keeps 0 and 500, and m_End goes from 1000 to 900.
    m_Tail = unpacked(packedBlock(m_Begins.size() - 1));
    m_End = m_Begins.back();
    m_Begins.pop_back();
    return !m_Tail.isNull();
}

bool GzipBlocks::finish()
{
    // An empty stream still gets one block, since load() refuses a file without any. This must be
    // the last call: a short block in m_Begins counts as a full one in size().
    if (!m_Tail.isEmpty() || size() == 0)
        pack();
    // Some file systems report a full disk only now.
    return storePacked(0) && mp_File->flush() && (fsync(mp_File->handle()) == 0 || errno == EINVAL);
}

qint64 GzipBlocks::size() const
{
    return qint64(m_Begins.size() + m_Packing.size()) * BlockSize + m_Tail.size();
}

qint64 GzipBlocks::read(qint64 position, char* data, qint64 size)
{
    if (!storePacked(0))
        return -1;
    // Negative when the position is beyond the end; the loop is then skipped and 0 returned.
    size = std::min(size, this->size() - position);
    for (qint64 done = 0; done < size;) {
        const std::size_t index = (position + done) / BlockSize;
        const int offset = (position + done) % BlockSize;
        const QByteArray content = index < m_Begins.size() ? block(index) : m_Tail;
        if (content.size() <= offset)
            return -1;
        const qint64 part = std::min<qint64>(size - done, content.size() - offset);
        std::memcpy(data + done, content.constData() + offset, part);
        done += part;
    }
    return std::max<qint64>(size, 0);
}

bool GzipBlocks::append(const char* data, qint64 size)
{
    while (size > 0 && !m_Failed) {
        // This is 0 when load() left a full tail, which is then packed before the loop takes more.
        const int part = int(std::min<qint64>(size, BlockSize - m_Tail.size()));
        m_Tail.append(data, part);
        data += part;
        size -= part;
        if (m_Tail.size() == BlockSize)
            pack();
    }
    return !m_Failed;
}

bool GzipBlocks::truncate(qint64 size)
{
    if (size > this->size() || !storePacked(0))
        return false;
    const std::size_t index = size / BlockSize;
    if (index < m_Begins.size()) {
        // The block with the new end becomes the tail, and the next pack() writes to its place.
        // With four full blocks, a size of 2.5 MiB gives index 2, and 512 KiB of that block
        // remain.
        m_Tail = block(index);
        if (m_Tail.isNull())
            return false;
        m_End = m_Begins[index];
        m_Begins.resize(index);
        // New blocks will get the same indexes with other content.
        m_Unpacked.clear();
    }
    m_Tail.truncate(size % BlockSize);
    return mp_File->resize(m_End);
}

void GzipBlocks::pack()
{
    m_Packing.push_back(std::async(packed, std::move(m_Tail), m_Level));
    m_Tail = QByteArray();
    m_Tail.reserve(BlockSize);
    // Waits for the oldest tasks beyond two per core, which limits the memory: with 8 cores, at
    // most 16 blocks stay in work.
    storePacked(2 * blocksAtOnce());
}

/// Writes packed blocks to the file until no more than that many are left in work.
bool GzipBlocks::storePacked(std::size_t stillPacking)
{
    while (m_Packing.size() > stillPacking) {
        const QByteArray block = m_Packing.front().get();
        m_Packing.pop_front();
        if (block.isNull() || !mp_File->seek(m_End) || mp_File->write(block) != block.size())
            m_Failed = true;
        // A failed block is listed too, so size() does not change. m_Failed stays set and makes
        // later calls fail.
        m_Begins.push_back(m_End);
        m_End += block.size();
    }
    return !m_Failed;
}

QByteArray GzipBlocks::packedBlock(std::size_t index)
{
    const qint64 end = index + 1 < m_Begins.size() ? m_Begins[index + 1] : m_End;
    return mp_File->seek(m_Begins[index]) ? mp_File->read(end - m_Begins[index]) : QByteArray();
}

QByteArray GzipBlocks::block(std::size_t index)
{
    // With 8 cores, reading block 5 while block 4 is kept also starts blocks 6 to 13, as far as
    // they exist.
    const bool readsOn = index > 0 && std::any_of(m_Unpacked.begin(), m_Unpacked.end(),
                                                  [index](const auto& block) { return block.index == index - 1; });
    const std::shared_future<QByteArray> content = unpack(index);
    const std::size_t end = readsOn ? std::min(index + 1 + blocksAtOnce(), m_Begins.size()) : 0;
    for (std::size_t next = index + 1; next < end; ++next)
        unpack(next);
    return content.get();
}

/// Keeps the blocks used last: enough for two readers that take turns.
std::shared_future<QByteArray> GzipBlocks::unpack(std::size_t index)
{
    const auto found = std::find_if(m_Unpacked.begin(), m_Unpacked.end(),
                                    [index](const UnpackedBlock& block) { return block.index == index; });
    if (found != m_Unpacked.end()) {
        std::rotate(found, found + 1, m_Unpacked.end());
        return m_Unpacked.back().content;
    }
    if (m_Unpacked.size() > 2 * blocksAtOnce() + 2)
        m_Unpacked.pop_front();
    // packedBlock() reads here, in the calling thread, as all blocks share one file position; only
    // the unpacking goes to the task.
    m_Unpacked.push_back({index, std::async(unpacked, packedBlock(index)).share()});
    return m_Unpacked.back().content;
}

} // namespace zeb::io
