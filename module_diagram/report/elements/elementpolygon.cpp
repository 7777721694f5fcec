/*
 * Treats the points as the truth and the box as derived from them. Moving shifts the points,
 * resizing lets the subclass stretch them, and adjustSize() then computes the box with its margin.
 * Loading, saving and the parameters share one loop over the coordinates, so their names agree
 * everywhere.
 */
#include "module_diagram/report/elements/elementpolygon.h"

#include "module_diagram/report/elements/elementparameters.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <algorithm>

namespace zeb::diagram::report {

namespace {

/// Calls visit(name, point, axis) for "x1", "y1", "x2" and so on.
template <class Visit>
void forEachCoordinate(int pointCount, Visit visit)
{
    for (int point = 0; point < pointCount; ++point) {
        for (const int axis : {0, 1}) {
            // Point 0 on axis 1 gives "y1". There is one digit, so names work for up to nine
            // points. The array is gone after the call, so visit() must copy a name that it keeps.
            const char name[] = {"xy"[axis], char('1' + point), 0};
            visit(name, point, axis);
        }
    }
}

} // namespace

ElementPolygon::ElementPolygon(const QString& name, int pointCount)
    : ElementShape(name)
    , m_Points(pointCount)
{
}

void ElementPolygon::setPoint(int index, const QPointF& point)
{
    // Compared as floats, because a double such as 0.1 would differ from its own stored value and
    // look like a change each time.
    if (QVector2D(point) == m_Points[index])
        return;
    m_Points[index] = QVector2D(point);
    adjustSize();
}

void ElementPolygon::setSize(float width, float height)
{
    if (width == getWidth() && height == getHeight())
        return;
    // Stretching changes only the points, so both differences are measured against the old box
    // until adjustSize() replaces it.
    if (width != getWidth())
        stretch(m_Points, 0, width - getWidth());
    if (height != getHeight())
        stretch(m_Points, 1, height - getHeight());
    adjustSize();
}

void ElementPolygon::adjustSize()
{
    // Needs at least one point.
    QVector2D low = m_Points.front();
    QVector2D high = low;
    forEachCoordinate(getPointCount(), [&](const char*, int point, int axis) {
        low[axis] = std::min(low[axis], m_Points[point][axis]);
        high[axis] = std::max(high[axis], m_Points[point][axis]);
    });
    const float margin = getMargin();
    const QVector2D extent = high - low;
    // Points (10, 10) and (50, 30) with a margin of 1 give a box at (9, 9) of 42 by 22. A
    // horizontal line still gets twice the margin as height.
    storeBox(low.x() - margin, low.y() - margin, extent.x() + 2 * margin, extent.y() + 2 * margin);
    informChanged();
}

void ElementPolygon::moveContent(float dx, float dy)
{
    for (QVector2D& point : m_Points)
        point += QVector2D(dx, dy);
}

/// A new shape has no box until it gets points or a size.
void ElementPolygon::strokeChanged()
{
    if (isExplicitSize())
        adjustSize();
    else
        informChanged();
}

void ElementPolygon::initParameters(ElementParameters& parameters)
{
    Element::initParameters(parameters);
    // The callbacks capture point and axis by value, as they run long after this loop.
    forEachCoordinate(getPointCount(), [&](const char* name, int point, int axis) {
        const auto read = [=] { return m_Points[point][axis]; };
        const auto write = [=](float value) {
            m_Points[point][axis] = value;
            adjustSize();
        };
        parameters.addFunctions<float>("Geometry", name, read, write);
    });
    // These follow from the points, which are edited instead.
    for (const char* name : {"x", "y", "width", "height"})
        parameters.hideParameter(name, "Geometry");
    addPenParameters(parameters);
}

void ElementPolygon::loadPoints(const ReportReader& reader)
{
    loadDefaultAttributes(reader);
    forEachCoordinate(getPointCount(), [&](const char* name, int point, int axis) {
        // A missing coordinate keeps its value. The box is not updated here; the caller does that
        // once the pen is loaded, as the margin depends on it.
        m_Points[point][axis] = reader.getLength(name).value_or(m_Points[point][axis]);
    });
}

void ElementPolygon::savePoints(QXmlStreamWriter& writer) const
{
    saveDefaultAttributes(writer);
    forEachCoordinate(getPointCount(),
                      [&](const char* name, int point, int axis) { writeLength(writer, name, m_Points[point][axis]); });
}

} // namespace zeb::diagram::report
