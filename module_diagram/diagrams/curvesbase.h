#pragma once

#include "module_diagram/diagrams/diagram.h"

namespace zeb::diagram::diagrams {

/// The kinds that join the sums of steps, which lie in the middles of slots of one width.
class CurvesBase : public Diagram
{
public:
    double getContentWidth() const override { return getShownStepCount() * StepWidth; }
    double getTopMargin() const override { return Margin; }
    double getBottomMargin() const override { return Margin; }
    double getStepWidth(int) const override { return StepWidth; }

protected:
    static constexpr double StepWidth = 60;

    using Diagram::Diagram;

    QPointF getPoint(int step, double height) const
    {
        return getOrigin() + QPointF((step - getFirstStep() + 0.5) * StepWidth, height);
    }
    static QColor getCurveColor(const model::DiagramModel& model)
    {
        return model.getColor(model.findFirstFilledStep(), 0).color();
    }

private:
    static constexpr double Margin = 10;
};

} // namespace zeb::diagram::diagrams
