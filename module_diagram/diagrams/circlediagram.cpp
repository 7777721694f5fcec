/*
 * Turns the values of one step into slices whose angles add up from zero, each with a label just
 * outside the rim. Angles are in degrees and y points up, so growing angles run clockwise.
 */
#include "module_diagram/diagrams/circlediagram.h"

#include "module_diagram/diagrams/painting.h"

#include <QPainterPath>
#include <QtMath>

namespace zeb::diagram::diagrams {

namespace {

constexpr double LabelDistance = 2;

} // namespace

CircleDiagram::CircleDiagram(const ModelPtr& model)
    : Diagram(model)
{
    addDecimalPlacesParameter();
}

/// Outside the rim, with the corner that faces the centre at the angle.
QRectF CircleDiagram::placeLabel(double degrees, const QSizeF& size)
{
    const double angle = qDegreesToRadians(degrees);
    // The sine is negated because the angle runs clockwise: 45 degrees lies to the lower right,
    // about 107 from the centre both ways.
    const QPointF corner = QPointF(Margin + Radius, Margin + Radius) +
                           (Radius + LabelDistance) * QPointF(std::cos(angle), -std::sin(angle));
    const bool isLeft = degrees >= 90 && degrees <= 270;
    const bool isBelow = degrees < 180;
    // A QRectF starts at its smallest x and y, here the lower left. So a label on the left moves
    // by its width and one below by its height, which keeps it off the pie.
    return {corner - QPointF(isLeft ? size.width() : 0, isBelow ? size.height() : 0), size};
}

void CircleDiagram::doThePainting(QPainter* painter)
{
    // An empty range counts as zero, so no step is asked for that is not shown, and the division
    // below never meets a zero total.
    const double total = getShownStepCount() > 0 ? m_Model->getBaseSum(getFirstStep()) : 0;
    if (total == 0)
        return;
    const QFontMetrics metrics = painter->fontMetrics();
    const QRectF pie(Margin, Margin, 2 * Radius, 2 * Radius);
    std::vector<QRectF> labels;
    double start = 0;
    for (const DiagramValue& entry : getValues(getFirstStep())) {
        // A value of 50 out of 200 sweeps 90 degrees; as the first slice it has its label at 45.
        const double sweep = 360 / total * entry.value;
        QPainterPath slice(pie.center());
        slice.arcTo(pie, start, sweep);
        slice.closeSubpath();
        drawFilled(painter, slice, entry.color);

        const QString text = QString::number(entry.value);
        const QRectF label = placeLabel(start + 0.5 * sweep, QSize(metrics.horizontalAdvance(text), metrics.height()));
        // Only labels that were drawn are remembered, so one left out does not block those after
        // it.
        if (std::none_of(labels.begin(), labels.end(), [&](const QRectF& other) { return other.intersects(label); })) {
            drawUprightText(painter, {label.x(), label.y()}, text);
            labels.push_back(label);
        }
        start += sweep;
    }
}

} // namespace zeb::diagram::diagrams
