/*
 * Paints drawings, lines and triangles from the present values of their elements. Each
 * paintContent() calls prepare() for clip, pen and brush. The points of lines and triangles are in
 * the page's coordinates, so the painter is then moved back by the item's position; the clip must
 * be set before that, since its rectangle is in the item's own.
 */
#include "module_diagram/graphics/graphicsshapes.h"

#include <QPainter>

namespace zeb::diagram::report::graphics {

namespace {

/// Between the line and each wing of its arrow.
constexpr qreal WingDegrees = 20;

void prepare(QPainter* painter, const ElementShape& shape, const QRectF& clip)
{
    painter->setClipRect(clip, Qt::IntersectClip);
    painter->setPen(QPen(shape.getLineColor(), shape.getLineWidth(), Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
    painter->setBrush(shape.getFillColor());
}

/// A line without length has no direction, and no arrow.
void paintArrow(QPainter* painter, const QPointF& tip, const QPointF& otherEnd, qreal size)
{
    if (tip == otherEnd)
        return;
    // Seen from the tip, so the wings point back along the line: with the tip at (10, 0), the
    // other end at (0, 0) and size 4, they end near (6.24, -1.37) and (6.24, 1.37).
    const qreal angle = QLineF(tip, otherEnd).angle();
    const QPointF corners[] = {tip, tip + QLineF::fromPolar(size, angle - WingDegrees).p2(),
                               tip + QLineF::fromPolar(size, angle + WingDegrees).p2()};
    painter->drawPolygon(corners, 3);
}

} // namespace

void GraphicsDrawing::paintContent(QPainter* painter)
{
    const ElementDrawing& drawing = *getElement();
    prepare(painter, drawing, getContentRect());
    const qreal half = drawing.getLineWidth() / 2;
    // The pen paints half its width to either side: at width 2 the outline moves in by 1, and its
    // outer edge meets the content's.
    const QRectF outline = getContentRect().adjusted(half, half, -half, -half);
    if (drawing.getDrawingType() == ElementDrawing::RECTANGLE)
        painter->drawRect(outline);
    else
        painter->drawEllipse(outline);
}

void GraphicsLine::paintContent(QPainter* painter)
{
    const ElementLine& line = *getElement();
    prepare(painter, line, boundingRect());
    painter->setBrush(line.getLineColor());
    painter->translate(-pos());
    painter->drawLine(line.getP1(), line.getP2());
    if (line.getLineEndP1() == ElementLine::ARROW)
        paintArrow(painter, line.getP1(), line.getP2(), line.getArrowSize());
    if (line.getLineEndP2() == ElementLine::ARROW)
        paintArrow(painter, line.getP2(), line.getP1(), line.getArrowSize());
}

void GraphicsTriangle::paintContent(QPainter* painter)
{
    const ElementTriangle& triangle = *getElement();
    prepare(painter, triangle, boundingRect());
    painter->translate(-pos());
    const QPointF corners[] = {triangle.getP1(), triangle.getP2(), triangle.getP3()};
    painter->drawPolygon(corners, 3, Qt::WindingFill);
}

} // namespace zeb::diagram::report::graphics
