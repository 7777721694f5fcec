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
    if (color.isValid() && color.alpha() != 0)
        writer.writeAttribute(attribute, color.alpha() == 255 ? color.name() : QString::number(color.rgba()));
}

QString toXmlText(QString text)
{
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

quint64 getWritePosition(const QXmlStreamWriter& writer)
{
    return writer.device() ? writer.device()->pos() : 0;
}

} // namespace zeb::diagram::report
