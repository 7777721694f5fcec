#pragma once

#include "module_diagram/diagrams/curvesbase.h"

namespace zeb::diagram::diagrams {

/// The area below the sums: a red one, or those of the sub-models on top of each other.
class AreaDiagram : public CurvesBase
{
public:
    static constexpr Qt::GlobalColor PlainColor = Qt::red;

    explicit AreaDiagram(const ModelPtr& model)
        : CurvesBase(model)
    {
    }

    int getValueMode() const override { return TOTAL_SUM; }
    double getContentHeight() const override { return m_Model->getMaxSum(); }
    void doThePainting(QPainter* painter) override;
};

} // namespace zeb::diagram::diagrams
