#include "module_diagram/report/elements/elementfactory.h"

#include "module_diagram/report/elements/elementdiagram.h"
#include "module_diagram/report/elements/elementdrawing.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementline.h"
#include "module_diagram/report/elements/elementsvg.h"
#include "module_diagram/report/elements/elementsvgdiagram.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/elements/elementtriangle.h"

#include <QXmlStreamReader>

namespace zeb::diagram::report {

ElementFactory::ElementFactory()
{
    registerElement("rect", &ElementDrawing::createRectangle);
    registerElement("ellipse", &ElementDrawing::createEllipse);
    registerElement("line", &ElementLine::create);
    registerElement("triangle", &ElementTriangle::create);
    registerElement("img", &ElementImage::create);
    registerElement("diagram", &ElementDiagram::create);
    registerElement("text", &ElementText::create);
    registerElement("svg", &ElementSvg::create);
    registerElement("svgdiagram", &ElementSvgDiagram::create);
    registerElement("group", &ElementGroup::create);
}

ElementFactory* ElementFactory::getInstance()
{
    static ElementFactory factory;
    return &factory;
}

bool ElementFactory::registerElement(const QString& tag, CreateFunction create)
{
    if (m_Kinds.emplace(tag, create).second)
        return true;
    zeb::log::Logger::log({1000, "report"}, "Element::registerElement  tag %s already registered!", qPrintable(tag));
    return false;
}

Element* ElementFactory::createElement(const QString& tag) const
{
    const auto kind = m_Kinds.find(tag);
    return kind == m_Kinds.end() ? nullptr : kind->second();
}

Element* ElementFactory::createElement(const QXmlStreamReader& reader) const
{
    return createElement(reader.name().toString());
}

} // namespace zeb::diagram::report
