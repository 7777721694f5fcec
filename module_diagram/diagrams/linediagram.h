/*
 * A line diagram does not stack its models, so the largest sum of a single model is all the height
 * it needs.
 */
#pragma once

#include "module_diagram/diagrams/curvesbase.h"

namespace zeb::diagram::diagrams {

/// A line for each plain model.
class LineDiagram : public CurvesBase
{
public:
    explicit LineDiagram(const ModelPtr& model);

    int getValueMode() const override { return LINE_SUMS; }
    double getContentHeight() const override { return m_Model->getMaxModelSum(); }
    void doThePainting(QPainter* painter) override;
};

} // namespace zeb::diagram::diagrams
