/*
 * Stores and resizes a triangle on top of the general polygon, which holds the points. Its own
 * part is the stretching of the corners along one axis; loading and saving add the pen and the
 * fill to the points.
 */
#include "module_diagram/report/elements/elementtriangle.h"

#include "module_diagram/graphics/graphicsshapes.h"
#include "module_diagram/report/storage/reportreader.h"

#include <QXmlStreamWriter>

#include <algorithm>

namespace zeb::diagram::report {

ElementTriangle::ElementTriangle()
    : ElementPolygon("Triangle", 3)
{
}

graphics::GraphicsElement* ElementTriangle::createGraphics()
{
    return new graphics::GraphicsTriangle(this);
}

void ElementTriangle::stretch(std::vector<QVector2D>& points, int axis, float growth) const
{
    const auto [low, high] = std::minmax({points[0][axis], points[1][axis], points[2][axis]});
    const float side = axis == 0 ? getWidth() : getHeight();
    // The margin on both sides belongs to the element's size but not to the corners, so it is
    // taken off. A side of 22 with growth 20 and margin 1 leaves 40.
    const float extent = std::max(side + growth - 2 * getMargin(), 0.0f);
    // Corners in a row: one of them opens the triangle.
    if (low == high) {
        // Scaling would divide by zero here. Axis 0 moves the second corner and axis 1 the third,
        // so three corners in one spot still open into a real triangle.
        points[1 + axis][axis] += extent;
        return;
    }
    // The lowest coordinate stays in place and the others keep their proportion: 10, 20 and 30
    // with an extent of 40 become 10, 30 and 50.
    for (QVector2D& point : points)
        point[axis] = low + (point[axis] - low) / (high - low) * extent;
}

bool ElementTriangle::loadInternal(ReportReader& reader)
{
    loadPoints(reader);
    loadPen(reader);
    loadFill(reader);
    adjustSize();
    return reader.readEmptyContent();
}

bool ElementTriangle::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("triangle");
    savePoints(writer);
    savePenAndFill(writer);
    writer.writeEndElement();
    return true;
}

void ElementTriangle::initParameters(ElementParameters& parameters)
{
    ElementPolygon::initParameters(parameters);
    addFillParameter(parameters);
}

} // namespace zeb::diagram::report
