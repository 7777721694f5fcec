/*
 * Draws the values of a step next to each other, one slot for each. Bars and content height are
 * scaled, while labels show the value as the model has it.
 */
#include "module_diagram/diagrams/bardiagram.h"

namespace zeb::diagram::diagrams {

double BarDiagram::getContentHeight() const
{
    return m_Model->getMaxBaseValue() * m_Model->getScaleRate();
}

/// A step without values keeps its place.
int BarDiagram::getSlotCount(int step) const
{
    return std::max(m_Model->getValueCountForStep(step), 1);
}

double BarDiagram::getLargestLabelValue() const
{
    return m_Model->getMaxBaseValue();
}

// Moves on by one slot per value, which matches the width that getStepWidth reserves from
// getSlotCount.
void BarDiagram::drawStep(QPainter* painter, int step, double x) const
{
    for (const DiagramValue& entry : getValues(step)) {
        const double height = float(entry.value) * m_Model->getScaleRate();
        drawBar(painter, x, 0, height, entry.color);
        drawLabel(painter, x, height, entry.value);
        x += SlotWidth;
    }
}

} // namespace zeb::diagram::diagrams
