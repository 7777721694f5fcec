/*
 * Places texts by their turned boxes: getOutline() gives the box that draw() will fill, and
 * TextRoom gives room to a text only if its box meets none taken before. Whoever asks first wins.
 */
#include "module_diagram/diagrams/placedtext.h"

#include "module_diagram/diagrams/painting.h"

namespace zeb::diagram::diagrams {

namespace {

/// Before and after a text, so that two in a line do not read as one.
constexpr double Space = 2;

} // namespace

QPolygonF PlacedText::getOutline(const QFontMetrics& metrics) const
{
    // With y up, the box begins at the descent below the baseline.
    const QRectF box(-Space, -metrics.descent(), metrics.horizontalAdvance(text) + 2 * Space, metrics.height());
    return QTransform::fromTranslate(start.x(), start.y()).rotate(degrees).map(QPolygonF(box));
}

void PlacedText::draw(QPainter* painter) const
{
    const PainterScope scope(painter, color);
    drawUprightText(painter, start, text, degrees);
}

TextRoom::TextRoom(const QFont& font, const PlacedTexts& present)
    : m_Metrics(font)
{
    // An empty text would still block a strip as wide as its two spaces.
    for (const PlacedText& text : present)
        if (const QPolygonF outline = text.getOutline(m_Metrics); !text.text.isEmpty())
            m_Taken.emplace_back(outline.boundingRect(), outline);
}

bool TextRoom::take(const PlacedText& text)
{
    const QPolygonF outline = text.getOutline(m_Metrics);
    const QRectF bounds = outline.boundingRect();
    // The bounds are a cheap first test; those of slanted texts may overlap while the outlines do
    // not.
    for (const auto& [otherBounds, other] : m_Taken)
        if (bounds.intersects(otherBounds) && outline.intersects(other))
            return false;
    m_Taken.emplace_back(bounds, outline);
    return true;
}

} // namespace zeb::diagram::diagrams
