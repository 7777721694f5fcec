#pragma once

#include <QPainter>

namespace zeb::diagram::diagrams {

/// A text that begins on its baseline at a point, turned counter-clockwise, with y up.
struct PlacedText
{
    QPolygonF getOutline(const QFontMetrics& metrics) const;
    void draw(QPainter* painter) const;

    QString text;
    QPointF start;
    QColor color = Qt::black;
    double degrees = 0;
};
using PlacedTexts = QVector<PlacedText>;

/// Keeps texts of one font off each other.
class TextRoom
{
public:
    TextRoom(const QFont& font, const PlacedTexts& present);

    /// False, and nothing is taken, when the text would cover one that is there.
    bool take(const PlacedText& text);

private:
    const QFontMetrics m_Metrics;
    /// Outlines, each behind its bounds.
    std::vector<std::pair<QRectF, QPolygonF>> m_Taken;
};

} // namespace zeb::diagram::diagrams
