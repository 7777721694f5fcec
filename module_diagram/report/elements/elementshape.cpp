/*
 * Stores line width, line colour and fill colour and moves them between XML, parameters and the
 * subclasses. Pen and fill have separate helpers, so a shape without a fill can leave that out.
 * The setter for the width reports through strokeChanged(), while loading does not.
 */
#include "module_diagram/report/elements/elementshape.h"

#include "module_diagram/report/elements/elementparameters.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <cmath>

namespace zeb::diagram::report {

void ElementShape::setLineWidth(float width)
{
    if (width == m_LineWidth)
        return;
    m_LineWidth = width;
    // The width can be part of the box's margin, so a subclass may have to compute the box again.
    strokeChanged();
}

void ElementShape::loadPen(const ReportReader& reader)
{
    // Assigned without strokeChanged(), so a caller whose box depends on the width must adjust it
    // afterwards.
    m_LineWidth = std::abs(reader.getLength("linewidth").value_or(m_LineWidth));
    m_LineColor = reader.getNamedColor("color").value_or(m_LineColor);
}

void ElementShape::loadFill(const ReportReader& reader)
{
    m_FillColor = reader.getColor("fillcolor").value_or(m_FillColor);
}

void ElementShape::saveLineWidth(QXmlStreamWriter& writer) const
{
    writeLength(writer, "linewidth", m_LineWidth);
}

void ElementShape::saveLineColor(QXmlStreamWriter& writer) const
{
    // An invalid colour would be named as black and come back as a real one.
    if (m_LineColor.isValid())
        writer.writeAttribute("color", m_LineColor.name());
}

void ElementShape::savePenAndFill(QXmlStreamWriter& writer) const
{
    saveLineWidth(writer);
    saveLineColor(writer);
    writeColor(writer, "fillcolor", m_FillColor);
}

void ElementShape::addPenParameters(ElementParameters& parameters)
{
    parameters.add("View", "line width", &ElementShape::getLineWidth, &ElementShape::setLineWidth);
    parameters.add("View", "line color", &ElementShape::getLineColor, &ElementShape::setLineColor);
}

void ElementShape::addFillParameter(ElementParameters& parameters)
{
    parameters.add("View", "fill color", &ElementShape::getFillColor, &ElementShape::setFillColor);
}

} // namespace zeb::diagram::report
