#include "module_diagram/report/elements/elementdiagram.h"

#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/graphics/graphicsdiagram.h"
#include "module_diagram/report/channels.h"
#include "module_diagram/report/storage/reportreader.h"

#include <QPainter>

namespace zeb::diagram::report {

ElementDiagram::ElementDiagram()
    : Element("Diagram")
{
}

graphics::GraphicsElement* ElementDiagram::createGraphics()
{
    return new graphics::GraphicsDiagram(this);
}

void ElementDiagram::setDiagram(std::shared_ptr<diagrams::Diagram> diagram)
{
    mp_Diagram = std::move(diagram);
    adjustSize();
}

void ElementDiagram::keepPicture()
{
    if (!mp_Diagram)
        return;
    const auto picture = std::make_shared<QPicture>();
    QPainter painter(picture.get());
    painter.setRenderHint(QPainter::Antialiasing);
    mp_Diagram->draw(&painter);
    painter.end();
    std::atomic_store(&mp_Picture, std::shared_ptr<const QPicture>(picture));
}

void ElementDiagram::adjustSize()
{
    if (mp_Diagram)
        storeBox(getX(), getY(), mp_Diagram->getSize().width(), mp_Diagram->getSize().height());
    Element::adjustSize();
}

bool ElementDiagram::loadInternal(ReportReader& reader)
{
    loadDefaultAttributes(reader);
    reader.readContent();
    return false;
}

bool ElementDiagram::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("diagram");
    saveDefaultAttributes(writer);
    warnInReport("Not yet implemented");
    writer.writeEndElement();
    return true;
}

} // namespace zeb::diagram::report
