#pragma once

#include "module_diagram/diagrams/barsbase.h"

namespace zeb::diagram::diagrams {

/// For each step and plain model one bar, with the values on top of each other.
class StackedBarDiagram : public BarsBase
{
public:
    explicit StackedBarDiagram(const ModelPtr& model)
        : BarsBase(model)
    {
    }

    int getValueMode() const override { return STACKED_SUMS; }
    double getContentHeight() const override { return m_Model->getMaxModelSum(); }

private:
    int getSlotCount(int step) const override;
    double getLargestLabelValue() const override { return m_Model->getMaxModelBaseSum(); }
    void drawStep(QPainter* painter, int step, double x) const override;
};

} // namespace zeb::diagram::diagrams
