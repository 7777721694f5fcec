/*
 * Helpers for painters whose y axis points up. Text is flipped back locally, lines are cut to
 * whole pixels within the range of an int, and the clip is widened to a span that tells what can
 * be skipped. The colour functions share one measure of luminance, so what toTextColor() returns
 * and what isDark() decides rest on the same limit.
 */
#include "module_diagram/diagrams/painting.h"

#include <QPainterPath>

namespace zeb::diagram::diagrams {

namespace {

// Even the distance between two such coordinates, 2e9, fits into an int of 32 bits.
constexpr double LargestCoordinate = 1e9;
constexpr double Overhang = 60;
constexpr int LongestModelName = 20;
/// With this luminance a colour has a contrast of 4.5 to white.
constexpr double BrightestText = 0.18;

/// 1 for white, as the eye sees it.
double getLuminance(const QColor& color)
{
    const auto linear = [](double share) { return std::pow(share, 2.2); };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

void drawText(QPainter* painter, const QPointF& anchor, double degrees, const QPoint& offset, const QString& text)
{
    const QTransform before = painter->worldTransform();
    // The painter's y axis points up, which would mirror the letters, so the last step flips it
    // back. The offset therefore counts downward, and a negative y lifts the text.
    painter->setWorldTransform(QTransform(before).translate(anchor.x(), anchor.y()).rotate(degrees).scale(1, -1));
    painter->drawText(offset, text);
    painter->setWorldTransform(before);
}

} // namespace

VisibleSpan::VisibleSpan(const QPainter* painter)
{
    // Without a clip the span stays infinite, and everything touches it.
    if (!painter->hasClipping())
        return;
    const QRectF clip = painter->clipBoundingRect();
    m_Left = clip.left() - Overhang;
    m_Right = clip.right() + Overhang;
}

int toPixel(double coordinate)
{
    // clamp() would let a NaN through, and its conversion to int is undefined.
    return std::isnan(coordinate) ? 0 : int(std::clamp(coordinate, -LargestCoordinate, LargestCoordinate));
}

void drawPixelLine(QPainter* painter, const QPointF& from, const QPointF& to)
{
    painter->drawLine(toPixel(from.x()), toPixel(from.y()), toPixel(to.x()), toPixel(to.y()));
}

void drawUprightText(QPainter* painter, const QPointF& start, const QString& text, double degrees)
{
    drawText(painter, start, degrees, {}, text);
}

void drawTextOver(QPainter* painter, const QPointF& point, const QString& text, double degrees)
{
    const QFontMetrics metrics = painter->fontMetrics();
    drawText(painter, point, degrees, {-metrics.horizontalAdvance(text) / 2, -metrics.height() / 2}, text);
}

QPointF liftOffEdge(const QPointF& point)
{
    return {point.x(), std::max(point.y(), 0.5)};
}

void drawFilled(QPainter* painter, const QPainterPath& path, const QBrush& brush)
{
    // The fill comes second and covers the inner half of the outline.
    painter->drawPath(path);
    painter->fillPath(path, brush);
}

QColor toTextColor(QColor color)
{
    // Each round divides the brightness by 1.05 and keeps the hue; white takes 16 rounds.
    while (getLuminance(color) > BrightestText)
        color = color.darker(105);
    return color;
}

// The numbers 0, 1 and 2 get the hues 205, 342 and 119. Number 8 gets 221, close to the first, but
// starts from brightness 110 instead of 190.
QColor getSeriesColor(int number)
{
    // Steps of the golden angle keep eight hues apart. Those that follow come close to one of these, but are darker.
    const int brightness = number / 8 % 2 == 0 ? 190 : 110;
    // Rounded to what a definition can store.
    return toTextColor(QColor::fromHsv((205 + 137 * number) % 360, 200, brightness)).rgb();
}

bool isDark(const QColor& color)
{
    return getLuminance(color) < BrightestText;
}

QString joinNames(const QString& model, const QString& region)
{
    if (model.isEmpty())
        return region;
    const int half = LongestModelName / 2;
    const bool isLong = model.size() > LongestModelName;
    // A name of 21 characters becomes 10, the ellipsis and 9, so 20 in all.
    return (isLong ? model.left(half) + QChar(0x2026) + model.right(half - 1) : model) + ": " + region;
}

QString shortenToWidth(QString text, const QFontMetrics& metrics, double width)
{
    // A surrogate pair goes as a whole, so that no half character is left.
    while (!text.isEmpty() && metrics.horizontalAdvance(text) > width)
        text.chop(text.at(text.size() - 1).isLowSurrogate() ? 2 : 1);
    return text;
}

double moveInside(double middle, double length, double end)
{
    // The lower bound is applied last, so something longer than the end begins at 0 and juts out
    // above.
    return std::max(0.5 * length, std::min(middle, end - 0.5 * length));
}

} // namespace zeb::diagram::diagrams
