/*
 * Writes and reads frames: a four-byte little-endian size and the name, then another such size and
 * the payload. The name "ab" with the payload "xyz" takes 4 + 2 + 4 + 3 = 13 bytes.
 */
#pragma once

#include <QByteArray>
#include <QtEndian>

#include <optional>

/// The language of shared jobs, byte for byte.
namespace zeb::indentation::fixtures {

struct Frame
{
    QByteArray name, payload;
};

inline QByteArray inLittleEndian(int size)
{
    QByteArray bytes(4, Qt::Uninitialized);
    qToLittleEndian<quint32>(quint32(size), bytes.data());
    return bytes;
}

inline QByteArray toBytes(const Frame& frame)
{
    return inLittleEndian(frame.name.size()) + frame.name + inLittleEndian(frame.payload.size()) + frame.payload;
}

inline int readSize(const QByteArray& bytes, int begin)
{
    return int(qFromLittleEndian<quint32>(bytes.constData() + begin));
}

/// Takes a whole frame from the beginning, if there is one.
inline std::optional<Frame> takeFrame(QByteArray& bytes)
{
    if (bytes.size() < 4)
        return std::nullopt;
    const int name = readSize(bytes, 0);
    // The 8 bytes are the two sizes, so behind this check the second can be read. Each early
    // return leaves the bytes untouched, for more to be appended.
    if (bytes.size() < 8 + name)
        return std::nullopt;
    const int payload = readSize(bytes, 4 + name);
    if (bytes.size() < 8 + name + payload)
        return std::nullopt;
    const Frame frame{bytes.mid(4, name), bytes.mid(8 + name, payload)};
    bytes.remove(0, 8 + name + payload);
    return frame;
}

} // namespace zeb::indentation::fixtures
