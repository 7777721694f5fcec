#pragma once

#include <QByteArray>
#include <QFile>

#include <cstddef>
#include <deque>
#include <future>
#include <memory>
#include <vector>

namespace zeb::io {

/// The content of a gzip file that is made of blocks of equal size.
///
/// Each block is a gzip member of its own and tells its packed length in the extra field of its header. So blocks
/// are packed and unpacked side by side on all cores, and any position is reached without unpacking what stands
/// before it. Other programs read the members one after the other, as the format asks of them.
class GzipBlocks
{
public:
    GzipBlocks(std::unique_ptr<QFile> openFile, int level);

    /// Finds the blocks of the file. False when they are damaged or the file was packed otherwise.
    bool load();
    /// Packs what is left and brings all of it to the disk.
    bool finish();

    qint64 size() const;
    /// Returns how much was read, -1 when the file is damaged.
    qint64 read(qint64 position, char* data, qint64 size);
    bool append(const char* data, qint64 size);
    bool truncate(qint64 size);

private:
    struct UnpackedBlock
    {
        std::size_t index;
        std::shared_future<QByteArray> content;
    };

    void pack();
    bool storePacked(std::size_t stillPacking);
    QByteArray packedBlock(std::size_t index);
    /// Unpacks the following blocks too when the reader comes from the one before.
    QByteArray block(std::size_t index);
    std::shared_future<QByteArray> unpack(std::size_t index);

    std::unique_ptr<QFile> mp_File;
    int m_Level;
    std::vector<qint64> m_Begins; ///< of the full blocks in the file
    qint64 m_End = 0;             ///< of the last of them
    std::deque<std::future<QByteArray>> m_Packing;
    QByteArray m_Tail; ///< what follows the full blocks
    std::deque<UnpackedBlock> m_Unpacked;
    bool m_Failed = false;
};

} // namespace zeb::io
