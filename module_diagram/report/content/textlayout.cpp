/*
 * Lays out HTML in units of its own, with fonts sized in pixels, and scales the result when
 * measuring and painting. The constructor loads the text and converts its point sizes once.
 * Measuring and painting share the one document, so either may wrap it anew for the other's next
 * call.
 */
#include "module_diagram/report/content/textlayout.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QTextBlock>
#include <QTextCursor>

#include <algorithm>

// Qt turns points into pixels with the screen's resolution, and a layout with a device of its own scales margins and
// pictures by that device's resolution over the screen's. Fonts that are given in pixels, laid out without a device,
// are the one way in which the screen plays no part.

namespace zeb::diagram::report {

namespace {

constexpr qreal UnitsPerPoint = 100.0 / 72;
constexpr qreal MaxFontUnits = 4000;

// 12 points give 12 * 100 / 72 = 16.7, rounded to 17; sizes of zero or less become 1.
int toUnits(qreal points)
{
    return qRound(std::clamp(points * UnitsPerPoint, 1.0, MaxFontUnits));
}

bool hasPoints(const QTextCharFormat& format)
{
    return format.hasProperty(QTextFormat::FontPointSize);
}

QTextCharFormat inUnits(QTextCharFormat format)
{
    format.setProperty(QTextFormat::FontPixelSize, toUnits(format.fontPointSize()));
    format.clearProperty(QTextFormat::FontPointSize);
    return format;
}

void convertFontSizes(const QTextBlock& block, QTextCursor& cursor)
{
    // An empty paragraph has no ranges below, and this format alone decides its height.
    if (hasPoints(block.charFormat())) {
        cursor.setPosition(block.position());
        cursor.setBlockCharFormat(inUnits(block.charFormat()));
    }
    for (const QTextLayout::FormatRange& range : block.textFormats()) {
        if (!hasPoints(range.format))
            continue;
        cursor.setPosition(block.position() + range.start);
        cursor.setPosition(block.position() + range.start + range.length, QTextCursor::KeepAnchor);
        cursor.setCharFormat(inUnits(range.format));
    }
}

} // namespace

TextLayout::TextLayout(const QString& html)
{
    QFont font = m_Document.defaultFont();
    font.setPixelSize(toUnits(font.pointSizeF()));
    font.setHintingPreference(QFont::PreferNoHinting);
    m_Document.setDefaultFont(font);
    m_Document.setUndoRedoEnabled(false);
    m_Document.setDocumentMargin(0);
    m_Document.setUseDesignMetrics(true);
    m_Document.setHtml(html);

    QTextCursor cursor(&m_Document);
    // One edit block for all changes, so that the layout is updated once at the end. Only formats
    // change, so the positions stay valid on the way.
    cursor.beginEditBlock();
    for (QTextBlock block = m_Document.begin(); block.isValid(); block = block.next())
        convertFontSizes(block, cursor);
    cursor.endEditBlock();
}

QSizeF TextLayout::measure(float width)
{
    // A negative width means no wrapping, and must stay -1 rather than be scaled.
    wrapAt(width < 0 ? -1 : width / MeasuringScale);
    const qreal height = m_Document.size().height();
    return QSizeF(m_Document.idealWidth(), height) * MeasuringScale;
}

void TextLayout::paint(QPainter* painter, const QRectF& rect)
{
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = QRectF(QPointF(), rect.size() / PaintingScale);
    // Otherwise the text would take the colour of the desktop's palette, which may be light.
    context.palette.setColor(QPalette::Text, Qt::black);
    wrapAt(context.clip.width());

    painter->save();
    // Before the painter is moved and scaled, since the rectangle is in the caller's coordinates;
    // the clip of the context is in units.
    painter->setClipRect(rect, Qt::IntersectClip);
    painter->translate(rect.topLeft());
    painter->scale(PaintingScale, PaintingScale);
    m_Document.documentLayout()->draw(painter, context);
    painter->restore();
}

void TextLayout::wrapAt(qreal units)
{
    // A new width lays the whole document out again, so an equal one is skipped.
    if (m_Document.textWidth() != units)
        m_Document.setTextWidth(units);
}

} // namespace zeb::diagram::report
