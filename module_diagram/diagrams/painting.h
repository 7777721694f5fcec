#pragma once

#include <QPainter>

/// What diagrams share when they paint, with y up.
namespace zeb::diagram::diagrams {

/// Saves the painter's state for the time of a scope.
class PainterScope
{
public:
    explicit PainterScope(QPainter* painter)
        : mp_Painter(painter)
    {
        painter->save();
    }
    PainterScope(QPainter* painter, const QPen& pen)
        : PainterScope(painter)
    {
        painter->setPen(pen);
    }
    ~PainterScope() { mp_Painter->restore(); }
    PainterScope(const PainterScope&) = delete;
    PainterScope& operator=(const PainterScope&) = delete;

private:
    QPainter* mp_Painter;
};

/// The stretch of x that a painter's clip lets through: a long path is thousands of steps wider than a window.
class VisibleSpan
{
public:
    explicit VisibleSpan(const QPainter* painter);

    /// Whether something from x over the width, or a text that juts out of it, may be seen.
    bool touches(double x, double width) const { return x + width >= m_Left && x <= m_Right; }

private:
    double m_Left = -std::numeric_limits<double>::infinity();
    double m_Right = std::numeric_limits<double>::infinity();
};

/// Cuts toward zero; also what an int does not hold.
int toPixel(double coordinate);
/// Between whole pixels.
void drawPixelLine(QPainter* painter, const QPointF& from, const QPointF& to);
/// Not mirrored, beginning on its baseline at the point, and turned counter-clockwise by the degrees.
void drawUprightText(QPainter* painter, const QPointF& start, const QString& text, double degrees = 0);
/// The same, half its width to the left of the point and half the font's height above it.
void drawTextOver(QPainter* painter, const QPointF& point, const QString& text, double degrees = 0);
/// For a corner of a thin outline, of which the lower edge of the picture would cut half off.
QPointF liftOffEdge(const QPointF& point);
/// Outlines it with the painter's pen, then fills it.
void drawFilled(QPainter* painter, const QPainterPath& path, const QBrush& brush);
/// For a text in a colour that stands for something: darker if need be, so that it can be read on white paper.
QColor toTextColor(QColor color);
/// For the curve of the first model, the second and so on: hues far apart, each dark enough for white paper.
QColor getSeriesColor(int number);
/// Whether white can be read better on it than black.
bool isDark(const QColor& color);

/// "groove: 0", for where the regions of several models stand side by side. A long name loses its middle; without one,
/// only the region is left.
QString joinNames(const QString& model, const QString& region);

/// Without as many of its last characters as it takes.
QString shortenToWidth(QString text, const QFontMetrics& metrics, double width);
/// The middle that is nearest to the wanted one and keeps something of that length between 0 and the end.
double moveInside(double middle, double length, double end);

} // namespace zeb::diagram::diagrams
