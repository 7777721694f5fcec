#pragma once

#include "module_diagram/diagrams/curvesbase.h"

namespace zeb::diagram::diagrams {

/// The areas below the sums of the models, on top of each other.
class AreaDiagram : public CurvesBase
{
public:
    explicit AreaDiagram(const ModelPtr& model)
        : CurvesBase(model)
    {
    }

    int getValueMode() const override { return TOTAL_SUM; }
    double getContentHeight() const override { return m_Model->getMaxSum(); }
    void doThePainting(QPainter* painter) override;
};

} // namespace zeb::diagram::diagrams
