/*
 * Collects one upper edge for each model, with the sums stacked, then closes each edge down to the
 * base line and paints it.
 */
#include "module_diagram/diagrams/areadiagram.h"

#include "module_diagram/diagrams/painting.h"

#include <QPainterPath>

namespace zeb::diagram::diagrams {

namespace {

// The fill keeps the exact corners and only the outline is shifted, so the path must be built
// before the transform.
void drawArea(QPainter* painter, QPolygonF corners, const QColor& color)
{
    QPainterPath area;
    area.addPolygon(corners);
    area.closeSubpath();
    std::transform(corners.begin(), corners.end(), corners.begin(), liftOffEdge);
    painter->drawPolygon(corners);
    painter->fillPath(area, color);
}

} // namespace

void AreaDiagram::doThePainting(QPainter* painter)
{
    const VisibleSpan visible(painter);
    const std::vector<model::DiagramModel*> models = m_Model->getPlainModels();
    std::vector<QPolygonF> edges(models.size());
    for (int step = getFirstStep(); step < getEndStep(); ++step) {
        // Reaches from the middle of the step before to that of the step after, so lines that
        // leave the visible part are still drawn. For the fourth step this is 150 to 270, around
        // its point at 210.
        if (!visible.touches(getPoint(step - 1, 0).x(), 2 * StepWidth))
            continue;
        double height = 0;
        // Sums of 10, 20 and 5 put the points at 10, 30 and 35.
        for (std::size_t k = 0; k < models.size(); ++k)
            edges[k] << getPoint(step, height += models[k]->getSum(step));
    }
    // The highest first, so that the others lie in front of it.
    for (std::size_t k = models.size(); k-- > 0 && !edges[k].empty();) {
        QPolygonF corners = edges[k];
        // A step that stands alone fills its slot, but for the outline.
        if (const double half = 0.5 * StepWidth - 1; getShownStepCount() == 1)
            corners = corners.translated(-half, 0) + corners.translated(half, 0);
        corners.prepend({corners.first().x(), getOrigin().y()});
        corners.append({corners.last().x(), getOrigin().y()});
        drawArea(painter, corners, getCurveColor(*models[k]));
    }
}

} // namespace zeb::diagram::diagrams
