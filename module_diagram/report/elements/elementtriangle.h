/*
 * Declares a polygon of three corners that can be filled and that scales its corners when it is
 * resized.
 */
#pragma once

#include "module_diagram/report/elements/elementpolygon.h"

namespace zeb::diagram::report {

/// Resizing scales the corners away from the left and the top edge.
class ElementTriangle : public ElementPolygon
{
public:
    ElementTriangle();
    static Element* create() { return new ElementTriangle; }
    ElementTriangle* clone() const override { return new ElementTriangle(*this); }
    graphics::GraphicsElement* createGraphics() override;

    // The third corner has index 2, as the points count from 0.
    QPointF getP3() const { return getPoint(2); }
    void setP3(const QPointF& point) { setPoint(2, point); }

protected:
    // Changes one coordinate of the given points in place: axis 0 is x and goes with the width, 1
    // is y and goes with the height. The growth is added to the present side.
    void stretch(std::vector<QVector2D>& points, int axis, float growth) const override;
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;
    void initParameters(ElementParameters& parameters) override;
};

} // namespace zeb::diagram::report
