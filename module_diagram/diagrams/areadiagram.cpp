#include "module_diagram/diagrams/areadiagram.h"

#include "module_diagram/diagrams/painting.h"

#include <QPainterPath>

namespace zeb::diagram::diagrams {

void AreaDiagram::doThePainting(QPainter* painter)
{
    const VisibleSpan visible(painter);
    const std::vector<model::DiagramModel*> models = m_Model->getPlainModels();
    std::vector<QPolygonF> edges(models.size());
    for (int step = getFirstStep(); step < getEndStep(); ++step) {
        if (!visible.touches(getPoint(step - 1, 0).x(), 2 * StepWidth))
            continue;
        double height = 0;
        for (std::size_t k = 0; k < models.size(); ++k)
            edges[k] << getPoint(step, height += models[k]->getSum(step));
    }
    // The highest first, so that the others lie in front of it.
    for (std::size_t k = models.size(); k-- > 0 && !edges[k].empty();) {
        QPainterPath area({edges[k].first().x(), getOrigin().y()});
        for (const QPointF& point : edges[k])
            area.lineTo(point);
        area.lineTo(edges[k].last().x(), getOrigin().y());
        area.closeSubpath();
        drawFilled(painter, area, m_Model->isMulti() ? getCurveColor(*models[k]) : Qt::red);
    }
}

} // namespace zeb::diagram::diagrams
