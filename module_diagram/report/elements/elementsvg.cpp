/*
 * Keeps a vector picture as a shared drawing and stores its data in the report as base64 text.
 * Loading passes through setSvgData, which replaces the drawing and then has adjustSize take the
 * proportions from it. The tag is a member, so a derived kind saves through the same code under
 * its own tag.
 */
#include "module_diagram/report/elements/elementsvg.h"

#include "module_diagram/graphics/graphicspictures.h"
#include "module_diagram/report/content/drawing.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QXmlStreamWriter>

namespace zeb::diagram::report {

ElementSvg::ElementSvg()
    : ElementSvg("SVG", "svg")
{
}

ElementSvg::ElementSvg(const QString& name, const QString& tag)
    : Element(name)
    , m_Tag(tag)
{
}

graphics::GraphicsElement* ElementSvg::createGraphics()
{
    return new graphics::GraphicsSvg(this);
}

QByteArray ElementSvg::getSvgData() const
{
    return m_Drawing ? m_Drawing->getData() : QByteArray();
}

bool ElementSvg::setSvgData(const QByteArray& data)
{
    // The old drawing is gone even when the new data is refused: the pointer is then null and the
    // size is left to the base class.
    m_Drawing = Drawing::create(data);
    adjustSize();
    return m_Drawing != nullptr;
}

void ElementSvg::adjustSize()
{
    if (m_Drawing)
        storeProportionalSize(m_Drawing->getSize());
    Element::adjustSize();
}

bool ElementSvg::loadInternal(ReportReader& reader)
{
    loadDefaultAttributes(reader);
    const std::optional<QString> content = reader.readContent();
    const QByteArray data = QByteArray::fromBase64(content.value_or(QString()).toUtf8());
    // Empty data leaves the drawing untouched. The result of setSvgData is not passed on, so
    // content that is no SVG still counts as loaded, as an empty element.
    if (!data.isEmpty() && !reader.hasError())
        setSvgData(data);
    return content.has_value();
}

bool ElementSvg::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement(m_Tag);
    saveDefaultAttributes(writer);
    writeBase64(writer, getSvgData());
    writer.writeEndElement();
    return true;
}

} // namespace zeb::diagram::report
