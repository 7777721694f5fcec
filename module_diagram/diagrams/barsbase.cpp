/*
 * Lays out steps from left to right and leaves the bars of each to drawStep.
 * calculatePaintBaseValues must run before the top margin is asked for, since it measures the
 * labels.
 */
#include "module_diagram/diagrams/barsbase.h"

#include "module_diagram/diagrams/painting.h"
#include "module_diagram/diagrams/valuelabel.h"

namespace zeb::diagram::diagrams {

namespace {

constexpr double StepGap = 40;
constexpr double Margin = 2;
constexpr double LabelDistance = 4;

} // namespace

BarsBase::BarsBase(const ModelPtr& model)
    : Diagram(model)
{
    addDecimalPlacesParameter();
}

void BarsBase::calculatePaintBaseValues()
{
    Diagram::calculatePaintBaseValues();
    // The width of the longest text serves as the height kept free above the bars. It can't be
    // measured in the constructor, where getLargestLabelValue is still pure virtual.
    m_LabelHeight = ValueLabel::getTextWidth(getFont(), getDecimalPlaces(), getLargestLabelValue());
}

double BarsBase::getContentWidth() const
{
    double width = 0;
    for (int step = getFirstStep(); step < getEndStep(); ++step)
        width += getStepWidth(step);
    return width;
}

double BarsBase::getTopMargin() const
{
    return Margin + LabelDistance + m_LabelHeight;
}

double BarsBase::getBottomMargin() const
{
    return Margin;
}

double BarsBase::getStepWidth(int step) const
{
    // Three slots take 2 * 30 + 20 + 40 = 120. Half of the gap lies on either side, so the bars
    // cover 20 to 100.
    return (getSlotCount(step) - 1) * SlotWidth + BarWidth + StepGap;
}

void BarsBase::doThePainting(QPainter* painter)
{
    const VisibleSpan visible(painter);
    double x = getOrigin().x();
    for (int step = getFirstStep(); step < getEndStep(); ++step) {
        const double width = getStepWidth(step);
        if (visible.touches(x, width))
            drawStep(painter, step, x + 0.5 * StepGap);
        // Steps out of sight are not drawn but still move x, or later ones would shift to the
        // left.
        x += width;
    }
}

void BarsBase::drawBar(QPainter* painter, double x, double bottom, double height, const QBrush& brush) const
{
    const QRectF bar(x, getOrigin().y() + bottom, BarWidth, height);
    painter->fillRect(bar, brush);
    painter->drawRect(QRectF(liftOffEdge(bar.topLeft()), liftOffEdge(bar.bottomRight())));
}

void BarsBase::drawLabel(QPainter* painter, double x, double top, double value) const
{
    ValueLabel::drawLabel(painter, getDecimalPlaces(), value, top + getOrigin().y() + LabelDistance, x, BarWidth);
}

} // namespace zeb::diagram::diagrams
