/*
 * Builds and parses the 512-byte header blocks of a tar archive, working only on byte arrays in
 * memory. Writing puts what does not fit the fixed fields, a long or non-ASCII name or a huge
 * size, into records behind a header of their own, which stands before the real one. Reading goes
 * the other way: TarHeader::read() takes one block, TarExtension::read() the records, and
 * applyTo() then lets the records win over the fields.
 */
#include "kernel/io/tarheader.h"

#include <algorithm>
#include <cstring>
#include <numeric>

namespace zeb::io {

namespace {

struct Field
{
    int begin;
    int length;
};

constexpr Field Name{0, 100};
constexpr Field Mode{100, 8};
constexpr Field Size{124, 12};
constexpr Field Time{136, 12};
constexpr Field Checksum{148, 8};
constexpr int TypePosition = 156;
constexpr Field Magic{257, 8};
constexpr Field Prefix{345, 155};

// Eleven octal digits, 8 GiB - 1: the twelfth byte of the field stays a null.
constexpr qint64 HighestOctalSize = 077777777777;

QByteArray textIn(const QByteArray& block, Field field)
{
    const QByteArray text = block.mid(field.begin, field.length);
    return text.left(qstrnlen(text.constData(), text.size()));
}

/// Octal digits, or a binary number after a byte with only the highest bit set. -1 when it is neither.
qint64 numberIn(const QByteArray& block, Field field)
{
    const QByteArray digits = textIn(block, field).trimmed();
    bool valid = true;
    qint64 number = 0;
    if (block[field.begin] == char(0x80)) {
        for (int i = field.begin + 1; i < field.begin + field.length; ++i) {
            // Checked before multiplying: a number below 2^54 times 256 stays below 2^62, so it
            // cannot overflow. Once invalid, it stays so.
            valid = valid && number < (qint64(1) << 54);
            number = valid ? number * 256 + uchar(block[i]) : 0;
        }
    } else if (!digits.isEmpty()) {
        number = digits.toLongLong(&valid, 8);
    }
    return valid ? number : -1;
}

void write(QByteArray& block, Field field, const QByteArray& text)
{
    std::memcpy(block.data() + field.begin, text.constData(), std::min(text.size(), field.length));
}

void writeNumber(QByteArray& block, Field field, qint64 number)
{
    // The block is filled with nulls, so the byte left free ends the number: 0644 in a field of 8
    // becomes "0000644" and a null.
    write(block, field, QByteArray::number(number, 8).rightJustified(field.length - 1, '0'));
}

/// The sum of all bytes, those of the sum itself taken as blanks.
int checksumOf(QByteArray block)
{
    std::fill_n(block.begin() + Checksum.begin, Checksum.length, ' ');
    return std::accumulate(block.cbegin(), block.cend(), 0, [](int sum, char byte) { return sum + uchar(byte); });
}

QByteArray headerBlock(const QByteArray& name, qint64 size, char type)
{
    QByteArray block(TarHeader::BlockSize, '\0');
    write(block, Name, name);
    writeNumber(block, Mode, 0644);
    writeNumber(block, Size, size);
    writeNumber(block, Time, 0);
    block[TypePosition] = type;
    // The escape ends after three octal digits, so this is "ustar", a null and "00"; the length is
    // given because the null would end the text otherwise.
    write(block, Magic, QByteArray("ustar\00000", Magic.length));
    // Last, since it covers every other field.
    writeNumber(block, Checksum, checksumOf(block));
    return block;
}

/// "LENGTH KEY=VALUE\n", where the length counts itself.
QByteArray record(const QByteArray& key, const QByteArray& value)
{
    const QByteArray text = ' ' + key + '=' + value + '\n';
    int length = text.size();
    // A longer number can lengthen itself: for a text of 98 bytes the length goes from 98 to 100
    // and then to 101, where it stays.
    while (length != text.size() + QByteArray::number(length).size())
        length = text.size() + QByteArray::number(length).size();
    return QByteArray::number(length) + text;
}

} // namespace

QByteArray TarHeader::written(const QString& name, qint64 size)
{
    const QByteArray bytes = name.toUtf8();
    const bool isAscii = std::all_of(bytes.cbegin(), bytes.cend(), [](char c) { return uchar(c) < 0x80; });
    QByteArray records;
    if (!isAscii || bytes.size() > Name.length)
        records += record("path", bytes);
    if (size > HighestOctalSize)
        records += record("size", QByteArray::number(size));

    const QByteArray header = headerBlock(bytes, std::min(size, HighestOctalSize), File);
    if (records.isEmpty())
        return header;
    const QByteArray extension = headerBlock("PaxHeaders/" + bytes.left(80), records.size(), Extension);
    return extension + records.leftJustified(int(roundedUp(records.size())), '\0') + header;
}

std::optional<TarHeader> TarHeader::read(const QByteArray& block)
{
    // The size comes first: the fields are then certain to lie within the block.
    if (block.size() != BlockSize || numberIn(block, Checksum) != checksumOf(block))
        return {};
    TarHeader header;
    header.name = QString::fromUtf8(textIn(block, Name));
    header.size = numberIn(block, Size);
    header.type = block[TypePosition];
    const bool hasPrefix = block.mid(Magic.begin, 6) == QByteArray("ustar", 6);
    const QByteArray prefix = hasPrefix ? textIn(block, Prefix) : QByteArray();
    if (!prefix.isEmpty())
        header.name.prepend(QString::fromUtf8(prefix) + '/');
    return header.size < 0 ? std::nullopt : std::make_optional(header);
}

qint64 TarHeader::roundedUp(qint64 size)
{
    return (size + BlockSize - 1) / BlockSize * BlockSize;
}

bool TarHeader::isFile() const
{
    return type == File || type == OldFile;
}

bool TarHeader::hasContent() const
{
    return type < '1' || type > '6';
}

void TarExtension::read(const QByteArray& records)
{
    for (int begin = 0; begin < records.size();) {
        const int blank = records.indexOf(' ', begin);
        const int length = blank < 0 ? 0 : records.mid(begin, blank - begin).toInt();
        const int equals = records.indexOf('=', blank);
        // A missing blank or an unreadable length gives 0 and ends the loop, keeping the records
        // read so far.
        if (length <= 0 || length > records.size() - begin || equals < 0 || equals >= begin + length)
            return;
        const QByteArray key = records.mid(blank + 1, equals - blank - 1);
        // In "19 size=8589934592\n" the equals sign is at 7, so the value has 19 - 7 - 2 = 10
        // bytes, without the line end.
        const QByteArray value = records.mid(equals + 1, begin + length - equals - 2);
        if (key == "path")
            name = QString::fromUtf8(value);
        else if (key == "size")
            size = value.toLongLong();
        begin += length;
    }
}

void TarExtension::applyTo(TarHeader& header) const
{
    header.name = name.value_or(header.name);
    header.size = size.value_or(header.size);
}

} // namespace zeb::io
