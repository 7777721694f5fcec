#include "module_diagram/report/elements/elementsvg.h"

#include "module_diagram/graphics/graphicspictures.h"
#include "module_diagram/report/channels.h"
#include "module_diagram/report/content/safesvg.h"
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

/// With a renderer of its own: drawing changes it, and the copy may go to another thread.
ElementSvg::ElementSvg(const ElementSvg& other)
    : Element(other)
    , m_Tag(other.m_Tag)
    , m_Data(other.m_Data)
    , m_NaturalSize(other.m_NaturalSize)
{
}

ElementSvg::~ElementSvg() = default;

graphics::GraphicsElement* ElementSvg::createGraphics()
{
    return new graphics::GraphicsSvg(this);
}

bool ElementSvg::setSvgData(const QByteArray& data)
{
    const std::unique_ptr<QSvgRenderer> renderer = loadSafeSvg(data);
    mp_Renderer.reset();
    m_Data = renderer ? data : QByteArray();
    m_NaturalSize = renderer ? renderer->defaultSize() : QSize();
    if (!renderer)
        warnInReport("Given data is not valid svg!");
    adjustSize();
    return renderer != nullptr;
}

QSvgRenderer* ElementSvg::getRenderer() const
{
    if (!mp_Renderer && !m_Data.isEmpty())
        mp_Renderer = loadSafeSvg(m_Data);
    return mp_Renderer.get();
}

void ElementSvg::adjustSize()
{
    storeProportionalSize(m_NaturalSize);
    Element::adjustSize();
}

bool ElementSvg::loadInternal(ReportReader& reader)
{
    loadDefaultAttributes(reader);
    const std::optional<QString> content = reader.readContent();
    const QByteArray data = QByteArray::fromBase64(content.value_or(QString()).toUtf8());
    const SvgWork work = estimateSvgWork(data);
    reader.demand(work.loading, work.painting);
    if (!data.isEmpty() && !reader.hasError())
        setSvgData(data);
    return content.has_value();
}

bool ElementSvg::saveInternal(QXmlStreamWriter& writer) const
{
    writer.writeStartElement(m_Tag);
    saveDefaultAttributes(writer);
    writeBase64(writer, m_Data);
    writer.writeEndElement();
    return true;
}

} // namespace zeb::diagram::report
