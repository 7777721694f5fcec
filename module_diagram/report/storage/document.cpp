#include "module_diagram/report/storage/document.h"

#include "kernel/io/boundedreader.h"
#include "kernel/log/warn.h"

#include <QtEndian>

#include <zlib.h>

using zeb::log::warn;

namespace zeb::diagram::report {

namespace {

constexpr qint32 Magic = 0x26202012;
constexpr qint32 Version = 1;
constexpr int StreamVersion = QDataStream::Qt_4_8;

/// Compressed data begin with the size of their content.
constexpr int HeaderSize = 4;
/// No stream of zlib inflates by more.
constexpr quint32 BestRatio = 1032;

} // namespace

Document::Document(const QString& name, Type type)
    : m_Name(name)
    , m_Type(type)
{
}

bool Document::setData(const QByteArray& data)
{
    if (data.size() > MaxSize)
        return false;
    m_Compressed = qCompress(data, 9);
    return true;
}

/// Not with qUncompress(), which grows its buffer for as long as more comes.
QByteArray Document::getData() const
{
    if (m_Compressed.size() <= HeaderSize)
        return {};
    const quint32 announced = qFromBigEndian<quint32>(m_Compressed.constData());
    const uLong compressedSize = m_Compressed.size() - HeaderSize;
    if (announced > quint32(MaxSize) || announced > compressedSize * BestRatio)
        return {};

    QByteArray data(int(announced), Qt::Uninitialized);
    uLongf size = announced;
    const auto* const compressed = reinterpret_cast<const Bytef*>(m_Compressed.constData()) + HeaderSize;
    if (uncompress(reinterpret_cast<Bytef*>(data.data()), &size, compressed, compressedSize) != Z_OK)
        return {};
    return size == announced ? data : QByteArray();
}

bool Document::hasData() const
{
    return !m_Compressed.isEmpty() && m_Compressed != qCompress(QByteArray(""));
}

bool Document::save(QIODevice* device) const
{
    QDataStream stream(device);
    stream.setVersion(StreamVersion);
    stream << Magic << Version << m_Name << qint32(m_Type) << m_Compressed;
    return stream.status() == QDataStream::Ok;
}

std::optional<Document> Document::load(QIODevice* device)
{
    QDataStream stream(device);
    stream.setVersion(StreamVersion);
    zeb::io::BoundedReader reader(stream);
    if (reader.read<qint32>() != Magic) {
        warn("Input is not a document - invalid magic");
        return {};
    }
    if (reader.read<qint32>() != Version) {
        warn("Input has invalid version or not a document");
        return {};
    }
    Document document(reader.read<QString>());
    document.m_Type = Type(reader.read<qint32>());
    reader >> document.m_Compressed;
    if (!reader.isOk()) {
        warn("Input is not a whole document - it ends early");
        return {};
    }
    return document;
}

} // namespace zeb::diagram::report
