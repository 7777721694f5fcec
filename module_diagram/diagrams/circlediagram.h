#pragma once

#include "module_diagram/diagrams/diagram.h"

namespace zeb::diagram::diagrams {

/// The first step of the range as a pie, clockwise from three o'clock. A label that would cover an earlier one is left
/// out.
class CircleDiagram : public Diagram
{
public:
    explicit CircleDiagram(const ModelPtr& model);

    bool isSingleStep() const override { return true; }
    bool isRadial() const override { return true; }
    double getContentWidth() const override { return 2 * Radius; }
    double getContentHeight() const override { return 2 * Radius; }
    double getLeftMargin() const override { return Margin; }
    double getRightMargin() const override { return Margin; }
    double getTopMargin() const override { return Margin; }
    double getBottomMargin() const override { return Margin; }
    double getStepWidth(int) const override { return 2 * Radius; }
    void doThePainting(QPainter* painter) override;

private:
    static constexpr double Radius = 150;
    static constexpr double Margin = 150;

    static QRectF placeLabel(double degrees, const QSizeF& size);
};

} // namespace zeb::diagram::diagrams
