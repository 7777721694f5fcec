/*
 * Draws each plain model's sums as a chain of separate line pieces, so that those outside the clip
 * can be skipped. A range of one step has no piece and becomes a dot.
 */
#include "module_diagram/diagrams/linediagram.h"

#include "module_diagram/diagrams/painting.h"

namespace zeb::diagram::diagrams {

namespace {

constexpr double SmallestDot = 3;

} // namespace

LineDiagram::LineDiagram(const ModelPtr& model)
    : CurvesBase(model)
{
    addLineWidthParameter();
}

void LineDiagram::doThePainting(QPainter* painter)
{
    const VisibleSpan visible(painter);
    // Without an axis, a sum of 0 would lie on the edge of the picture.
    const double lift = getOrigin().y() == 0 ? std::ceil(0.5 * getLineWidth()) : 0;
    for (const model::DiagramModel* model : m_Model->getPlainModels()) {
        const PainterScope scope(painter, getLinePen(getCurveColor(*model)));
        // Each piece joins a step to the next, so the last step only ends one: 5 steps give 4
        // pieces.
        for (int step = getFirstStep(); step + 1 < getEndStep(); ++step)
            if (visible.touches(getPoint(step, 0).x(), StepWidth))
                drawPixelLine(painter, getPoint(step, lift + model->getSum(step)),
                              getPoint(step + 1, lift + model->getSum(step + 1)));
        if (getShownStepCount() == 1) {
            const double radius = std::max(SmallestDot, getLineWidth());
            const QPointF point = getPoint(getFirstStep(), model->getSum(getFirstStep()));
            painter->setPen(Qt::NoPen);
            painter->setBrush(getCurveColor(*model));
            // Keeps the whole dot above the lower edge: with radius 4, a sum of 0 is drawn at
            // height 4.
            painter->drawEllipse({point.x(), std::max(point.y(), radius)}, radius, radius);
        }
    }
}

} // namespace zeb::diagram::diagrams
