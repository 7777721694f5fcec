#include "kernel/io/boundedreader.h"

#include <QIODevice>
#include <QScopedValueRollback>

#include <algorithm>

namespace zeb::io {

namespace {

constexpr int DeepestNesting = 32;
/// In place of the size of a null text or null bytes.
constexpr quint32 NullSize = 0xFFFFFFFF;

/// Streams older than Qt 5 number the types from long to float differently.
quint32 toPresentType(quint32 type, int streamVersion)
{
    constexpr quint32 OldLong = 129;
    constexpr quint32 OldFloat = 135;
    const bool hasMoved = streamVersion < QDataStream::Qt_5_0 && type >= OldLong && type <= OldFloat;
    return hasMoved ? type - OldLong + QMetaType::Long : type;
}

/// Qt reads these without a count to trust; texts and bytes it takes piece by piece, as far as they are there.
bool isHarmless(quint32 type)
{
    constexpr QMetaType::Type types[] = {
        QMetaType::UnknownType, QMetaType::Bool,       QMetaType::Int,    QMetaType::UInt,   QMetaType::LongLong,
        QMetaType::ULongLong,   QMetaType::Double,     QMetaType::Float,  QMetaType::Long,   QMetaType::ULong,
        QMetaType::Short,       QMetaType::UShort,     QMetaType::Char,   QMetaType::UChar,  QMetaType::QChar,
        QMetaType::QString,     QMetaType::QByteArray, QMetaType::QDate,  QMetaType::QTime,  QMetaType::QDateTime,
        QMetaType::QPoint,      QMetaType::QPointF,    QMetaType::QSize,  QMetaType::QSizeF, QMetaType::QRect,
        QMetaType::QRectF,      QMetaType::QLine,      QMetaType::QLineF, QMetaType::QColor};
    return std::any_of(std::begin(types), std::end(types), [type](quint32 known) { return known == type; });
}

} // namespace

bool BoundedReader::expect(quint64 count, unsigned bytesEach)
{
    if (isOk() && count > quint64(m_Stream.device()->bytesAvailable()) / bytesEach)
        fail();
    return isOk();
}

quint32 BoundedReader::readCount(unsigned bytesEach)
{
    const auto count = read<quint32>();
    return expect(count, bytesEach) ? count : 0;
}

quint32 BoundedReader::peekWord()
{
    if (!expect(1, sizeof(quint32)))
        return 0;
    QDataStream ahead(m_Stream.device()->peek(sizeof(quint32)));
    ahead.setByteOrder(m_Stream.byteOrder());
    quint32 word = 0;
    ahead >> word;
    return word;
}

void BoundedReader::expectSizedBlock()
{
    if (const quint32 size = peekWord(); size != NullSize)
        expect(quint64(size) + sizeof size, 1);
}

/// Qt takes any first byte for the kind of the colour; the oldest streams have none.
BoundedReader& BoundedReader::operator>>(QColor& color)
{
    if (m_Stream.version() >= QDataStream::Qt_4_0 && expect(1, 1) &&
        quint8(m_Stream.device()->peek(1)[0]) > QColor::ExtendedRgb)
        fail();
    return readPlain(color);
}

BoundedReader& BoundedReader::operator>>(QString& text)
{
    expectSizedBlock();
    return readPlain(text);
}

BoundedReader& BoundedReader::operator>>(QByteArray& bytes)
{
    expectSizedBlock();
    return readPlain(bytes);
}

template <class Container>
QVariant BoundedReader::readContainerValue()
{
    const QScopedValueRollback depth(m_Depth, m_Depth + 1);
    if (m_Depth > DeepestNesting)
        fail();
    read<quint32>(); // the type
    if (m_Stream.version() >= QDataStream::Qt_4_2)
        read<qint8>(); // whether it is null
    const auto container = read<Container>();
    return isOk() ? QVariant(container) : QVariant();
}

BoundedReader& BoundedReader::operator>>(QVariant& value)
{
    const quint32 type = toPresentType(peekWord(), m_Stream.version());
    switch (type) {
    case QMetaType::QStringList:
        value = readContainerValue<QStringList>();
        return *this;
    case QMetaType::QVariantList:
        value = readContainerValue<QVariantList>();
        return *this;
    case QMetaType::QVariantMap:
        value = readContainerValue<QVariantMap>();
        return *this;
    }
    if (!isHarmless(type))
        fail();
    return readPlain(value);
}

} // namespace zeb::io
