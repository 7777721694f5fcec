/*
 * Writes values into report XML in forms that a reader can take back, dropping characters that XML
 * forbids.
 */
#include "module_diagram/report/storage/reportwriting.h"

#include <algorithm>

namespace zeb::diagram::report {

namespace {

bool isForbiddenInXml(QChar character)
{
    const ushort code = character.unicode();
    return code >= 0xfffe || (code < ' ' && code != '\t' && code != '\n' && code != '\r');
}

} // namespace

void writeLength(QXmlStreamWriter& writer, const QString& attribute, float length)
{
    writer.writeAttribute(attribute, QString::number(length, 'g', 6));
}

void writeColor(QXmlStreamWriter& writer, const QString& attribute, const QColor& color)
{
    // Half-transparent red, with alpha 128, becomes "2164195328"; opaque red becomes "#ff0000".
    if (color.isValid() && color.alpha() != 0)
        writer.writeAttribute(attribute, color.alpha() == 255 ? color.name() : QString::number(color.rgba()));
}

QString toXmlText(QString text)
{
    // The characters to keep are moved to the front, and end points behind the last of them. For
    // "a", a vertical tab and "b", that leaves "ab".
    const QChar* const end = std::remove_if(text.begin(), text.end(), isForbiddenInXml);
    return text.left(end - text.constData());
}

void writeText(QXmlStreamWriter& writer, const QString& attribute, const QString& text)
{
    writer.writeAttribute(attribute, toXmlText(text));
}

void writeContent(QXmlStreamWriter& writer, const QString& text)
{
    writer.writeCDATA(toXmlText(text));
}

void writeBase64(QXmlStreamWriter& writer, const QByteArray& data)
{
    // The writer copies a text several times, which is slow for one of megabytes. Multiples of 3 need no padding.
    constexpr int Piece = 3 * 4096;
    // Each full piece of 12288 bytes becomes 16384 characters. Only the last can end in padding,
    // so the pieces join into one valid Base64 text.
    for (int position = 0; position < data.size(); position += Piece)
        writer.writeCharacters(QString::fromLatin1(data.mid(position, Piece).toBase64()));
}

bool writeXml(QXmlStreamWriter& writer, const QByteArray& xml)
{
    // Ends the start tag before it.
    writer.writeCharacters({});
    // The bytes bypass the writer, so it neither escapes nor checks them. The added 1 is the line
    // break.
    return writer.device()->write('\n' + xml) == xml.size() + 1;
}

quint64 getWritePosition(const QXmlStreamWriter& writer)
{
    return writer.device() ? writer.device()->pos() : 0;
}

} // namespace zeb::diagram::report
