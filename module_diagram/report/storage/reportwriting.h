#pragma once

#include <QColor>
#include <QXmlStreamWriter>

/// How values stand in report XML.
namespace zeb::diagram::report {

/// With six significant digits.
void writeLength(QXmlStreamWriter& writer, const QString& attribute, float length);
/// "#rrggbb", or the decimal ARGB value when translucent; nothing for a colour that cannot be seen.
void writeColor(QXmlStreamWriter& writer, const QString& attribute, const QColor& color);
/// Without the characters that no XML may hold, such as a vertical tab that was pasted into a name.
QString toXmlText(QString text);
void writeText(QXmlStreamWriter& writer, const QString& attribute, const QString& text);
/// As CDATA.
void writeContent(QXmlStreamWriter& writer, const QString& text);
void writeBase64(QXmlStreamWriter& writer, const QByteArray& data);
/// Elements as they stand, in UTF-8, on a new line. The writer must have a device; false when that did not take them.
bool writeXml(QXmlStreamWriter& writer, const QByteArray& xml);

/// Bytes written so far; 0 for a writer without a device.
quint64 getWritePosition(const QXmlStreamWriter& writer);

} // namespace zeb::diagram::report
