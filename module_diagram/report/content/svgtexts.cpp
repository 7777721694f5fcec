/*
 * Moves text elements out of SVG source into a list, and later draws them as real text. The source
 * is searched as bytes, and only the tags of groups and texts are parsed. Painting expects a
 * painter that already maps SVG coordinates to the target.
 */
#include "module_diagram/report/content/svgtexts.h"

#include <QPainter>
#include <QXmlStreamReader>

#include <algorithm>

namespace zeb::diagram::report {

namespace {

constexpr char GroupStart[] = "<g ";
const QByteArray Start = "<text ";
const QByteArray End = "</text>";
/// Fonts have whole pixels, so that a small one would be placed roughly.
constexpr int FontPixels = 100;

QTransform readTransform(const QByteArray& groupTag)
{
    QXmlStreamReader reader(groupTag);
    reader.readNextStartElement();
    // For "matrix(1,0,0,1,30,40)" this leaves six parts, the last with its bracket, which is
    // removed below. Any other number of parts gives the identity.
    const QStringList matrix = reader.attributes().value("transform").toString().section('(', 1).split(',');
    const auto at = [&matrix](int i) { return matrix.value(i).remove(')').toDouble(); };
    return matrix.size() == 6 ? QTransform(at(0), at(1), at(2), at(3), at(4), at(5)) : QTransform();
}

} // namespace

QByteArray SvgTexts::takeFrom(const QByteArray& svg)
{
    QByteArray rest;
    QTransform transform;
    int copied = 0, group = svg.indexOf(GroupStart);
    for (int start = svg.indexOf(Start); start >= 0; start = svg.indexOf(Start, copied)) {
        const int end = svg.indexOf(End, start) + End.size();
        if (end < start)
            break;
        // Catches up with the last group that starts before the text; its transform also serves
        // the texts that follow, until another group starts.
        for (; group >= 0 && group < start; group = svg.indexOf(GroupStart, group + 1))
            transform = readTransform(svg.mid(group, svg.indexOf('>', group) + 1 - group));
        add(svg.mid(start, end - start), transform);
        rest.append(svg.constData() + copied, start - copied);
        copied = end;
    }
    return rest.append(svg.constData() + copied, svg.size() - copied);
}

void SvgTexts::add(const QByteArray& xml, const QTransform& transform)
{
    QXmlStreamReader reader(xml);
    reader.readNextStartElement();
    const QXmlStreamAttributes attributes = reader.attributes();
    // A missing or unreadable number counts as 0, so a text without "fill-opacity" would be fully
    // transparent.
    const auto toNumber = [&attributes](const char* name) { return attributes.value(QLatin1String(name)).toDouble(); };
    QFont font(attributes.value("font-family").toString());
    font.setPixelSize(FontPixels);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setBold(toNumber("font-weight") > 500);
    font.setItalic(attributes.value("font-style") == "italic");
    QColor color(attributes.value("fill").toString());
    color.setAlphaF(std::clamp(toNumber("fill-opacity"), 0.0, 1.0));
    const QPointF place(toNumber("x"), toNumber("y"));
    // A size of 12 gives a scale of 12 / 100 = 0.12 for the font of 100 pixels.
    m_Texts.push_back({transform, place, toNumber("font-size") / FontPixels, font, color, reader.readElementText()});
}

void SvgTexts::paint(QPainter& painter) const
{
    for (const Text& text : m_Texts) {
        painter.save();
        painter.setTransform(text.transform, true);
        // Before the scaling, which would shrink the place too: at a scale of 0.12, x = 50 would
        // become 6.
        painter.translate(text.place);
        painter.scale(text.scale, text.scale);
        painter.setFont(text.font);
        painter.setPen(text.color);
        painter.drawText(QPointF(), text.text);
        painter.restore();
    }
}

} // namespace zeb::diagram::report
