/*
 * Supplies the slot count, label value and step painting that BarsBase leaves open.
 */
#pragma once

#include "module_diagram/diagrams/barsbase.h"

namespace zeb::diagram::diagrams {

/// A bar for each value.
class BarDiagram : public BarsBase
{
public:
    explicit BarDiagram(const ModelPtr& model)
        : BarsBase(model)
    {
    }

    double getContentHeight() const override;

private:
    int getSlotCount(int step) const override;
    // Not scaled, unlike the content height, because it measures the text of labels.
    double getLargestLabelValue() const override;
    void drawStep(QPainter* painter, int step, double x) const override;
};

} // namespace zeb::diagram::diagrams
