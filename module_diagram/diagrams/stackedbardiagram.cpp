/*
 * Draws a step as one bar per plain model, side by side at SlotWidth, each built up from zero out
 * of the model's scaled values.
 */
#include "module_diagram/diagrams/stackedbardiagram.h"

namespace zeb::diagram::diagrams {

int StackedBarDiagram::getSlotCount(int) const
{
    return m_Model->isMulti() ? int(m_Model->getDiagramModels().size()) : 1;
}

void StackedBarDiagram::drawStep(QPainter* painter, int step, double x) const
{
    for (const model::DiagramModel* model : m_Model->getPlainModels()) {
        // Values of 2 and 3 give parts that start at 0 and 2, and a label at 5.
        double top = 0;
        for (int i = 0, count = model->getValueCountForStep(step); i < count; ++i) {
            const double height = model->getScaledValue(step, i);
            drawBar(painter, x, top, height, model->getColor(step, i));
            top += height;
        }
        if (const double sum = model->getBaseSum(step); sum > 0)
            drawLabel(painter, x, top, sum);
        x += SlotWidth;
    }
}

} // namespace zeb::diagram::diagrams
