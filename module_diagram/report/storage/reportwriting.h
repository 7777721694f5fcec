#pragma once

#include <QColor>
#include <QXmlStreamWriter>

/// How values stand in report XML.
namespace zeb::diagram::report {

/// With six significant digits.
void writeLength(QXmlStreamWriter& writer, const QString& attribute, float length);
/// "#rrggbb", or the decimal ARGB value when translucent; nothing for a colour that cannot be seen.
void writeColor(QXmlStreamWriter& writer, const QString& attribute, const QColor& color);
/// As CDATA, without the characters that no XML may hold.
void writeContent(QXmlStreamWriter& writer, QString text);

/// Bytes written so far; 0 for a writer without a device.
quint64 getWritePosition(const QXmlStreamWriter& writer);

} // namespace zeb::diagram::report
