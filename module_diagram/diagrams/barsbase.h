#pragma once

#include "module_diagram/diagrams/diagram.h"

namespace zeb::diagram::diagrams {

/// The kinds that draw bars: each step has its slots side by side, and over a bar stands its unscaled value.
class BarsBase : public Diagram
{
public:
    void calculatePaintBaseValues() override;
    double getContentWidth() const override;
    double getTopMargin() const override;
    double getBottomMargin() const override;
    double getStepWidth(int step) const override;
    void doThePainting(QPainter* painter) override;

protected:
    static constexpr double BarWidth = 20;
    /// From one slot to the next.
    static constexpr double SlotWidth = 30;

    explicit BarsBase(const ModelPtr& model);

    virtual int getSlotCount(int step) const = 0;
    virtual double getLargestLabelValue() const = 0;
    /// The first slot begins at x.
    virtual void drawStep(QPainter* painter, int step, double x) const = 0;

    /// Heights count from the origin.
    void drawBar(QPainter* painter, double x, double bottom, double height, const QBrush& brush) const;
    void drawLabel(QPainter* painter, double x, double top, double value) const;

private:
    double m_LabelHeight = 0;
};

} // namespace zeb::diagram::diagrams
