/*
 * Adds arrow size and line ends to a polygon of two points and handles their XML and parameters.
 * The arrow size is part of the margin, so changing it affects the box, while the ends do not.
 * Loading fills the fields directly and computes the box once at the end.
 */
#include "module_diagram/report/elements/elementline.h"

#include "module_diagram/graphics/graphicsshapes.h"
#include "module_diagram/report/elements/elementparameters.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <cmath>

namespace zeb::diagram::report {

namespace {

void loadEnd(const ReportReader& reader, const char* attribute, ElementLine::LINEENDS& end)
{
    bool isNumber = false;
    const int number = reader.getText(attribute).toInt(&isNumber);
    // Text that is not a number leaves the end as it was. Numbers beyond the named ones are kept
    // too: a 7 is loaded as 7 and saved as 7.
    if (isNumber)
        end = ElementLine::LINEENDS(number);
}

void saveEnd(QXmlStreamWriter& writer, const char* attribute, ElementLine::LINEENDS end)
{
    // NONE is left out, as a new line starts with it.
    if (end > ElementLine::NONE)
        writer.writeAttribute(attribute, QString::number(end));
}

} // namespace

ElementLine::ElementLine()
    : ElementPolygon("Line", 2)
{
}

graphics::GraphicsElement* ElementLine::createGraphics()
{
    return new graphics::GraphicsLine(this);
}

void ElementLine::setArrowSize(float size)
{
    if (size == m_ArrowSize)
        return;
    m_ArrowSize = size;
    // With a line width of 2, going from 10 to 20 raises the margin from 6 to 11, so the box must
    // follow.
    strokeChanged();
}

void ElementLine::stretch(std::vector<QVector2D>& points, int axis, float growth) const
{
    points[1][axis] += growth;
}

bool ElementLine::loadInternal(ReportReader& reader)
{
    loadPoints(reader);
    loadPen(reader);
    // A negative size would pull the box inside the points, hence the absolute value.
    m_ArrowSize = std::abs(reader.getLength("arrowsize").value_or(m_ArrowSize));
    loadEnd(reader, "lineendp1", m_EndP1);
    loadEnd(reader, "lineendp2", m_EndP2);
    // Has to follow the points, the pen and the arrow size, as all of them enter the box.
    adjustSize();
    return reader.readEmptyContent();
}

bool ElementLine::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("line");
    savePoints(writer);
    writeLength(writer, "arrowsize", m_ArrowSize);
    saveLineWidth(writer);
    saveEnd(writer, "lineendp1", m_EndP1);
    saveEnd(writer, "lineendp2", m_EndP2);
    saveLineColor(writer);
    writer.writeEndElement();
    return true;
}

void ElementLine::initParameters(ElementParameters& parameters)
{
    // The setter that addChoice() makes ignores numbers missing from this map.
    const std::map<QString, int> ends = {{"none", NONE}, {"arrow", ARROW}};
    ElementPolygon::initParameters(parameters);
    parameters.add("View", "arrow size", &ElementLine::getArrowSize, &ElementLine::setArrowSize);
    parameters.addChoice("View", "line end 1", &ElementLine::getLineEndP1, &ElementLine::setLineEndP1, ends);
    parameters.addChoice("View", "line end 2", &ElementLine::getLineEndP2, &ElementLine::setLineEndP2, ends);
}

} // namespace zeb::diagram::report
