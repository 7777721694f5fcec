#include "module_diagram/report/elements/elementdrawing.h"

#include "module_diagram/graphics/graphicsshapes.h"
#include "module_diagram/report/storage/reportreader.h"

#include <QXmlStreamWriter>

namespace zeb::diagram::report {

ElementDrawing::ElementDrawing(TYPE type, const QString& name)
    : ElementShape(name)
    , m_Type(type)
{
}

graphics::GraphicsElement* ElementDrawing::createGraphics()
{
    return new graphics::GraphicsDrawing(this);
}

bool ElementDrawing::loadInternal(ReportReader& reader)
{
    loadDefaultAttributes(reader);
    loadPen(reader);
    loadFill(reader);
    return reader.readEmptyContent();
}

bool ElementDrawing::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement(m_Type == RECTANGLE ? "rect" : "ellipse");
    saveDefaultAttributes(writer);
    savePenAndFill(writer);
    writer.writeEndElement();
    return true;
}

void ElementDrawing::initParameters(ElementParameters& parameters)
{
    Element::initParameters(parameters);
    addPenParameters(parameters);
    addFillParameter(parameters);
}

} // namespace zeb::diagram::report
