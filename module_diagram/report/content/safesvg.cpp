#include "module_diagram/report/content/safesvg.h"

#include "module_diagram/report/content/rasterimage.h"
#include "module_diagram/report/content/svgcost.h"
#include "module_diagram/report/content/svglayers.h"

#include <QXmlStreamReader>

#include <zlib.h>

#include <algorithm>

namespace zeb::diagram::report {

namespace {

constexpr int MaxInflatedSize = 256 << 20;
// In milliseconds. Long reports have thousands of diagrams, of some hundred parts each.
constexpr double WorkOfPart = 0.005, WorkOfPartOfDiagram = 0.0005;
constexpr qint64 MostPartsOfDiagram = 20'000;
/// Milliseconds for a sheet as large as a page.
constexpr double WorkOfLayer = 0.1;
/// What fewer parts, and fewer layers, take is soon done.
constexpr qint64 FewParts = 1000;
constexpr double FewLayers = 1000;

/// Empty when the data are damaged or grow too large.
QByteArray inflateGzip(const QByteArray& data)
{
    z_stream stream{};
    if (inflateInit2(&stream, MAX_WBITS + 16) != Z_OK)
        return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.constData()));
    stream.avail_in = data.size();

    QByteArray inflated;
    char block[1 << 16];
    int state = Z_OK;
    while (state == Z_OK && inflated.size() < MaxInflatedSize) {
        stream.next_out = reinterpret_cast<Bytef*>(block);
        stream.avail_out = sizeof block;
        state = inflate(&stream, Z_NO_FLUSH);
        inflated.append(block, sizeof block - stream.avail_out);
    }
    inflateEnd(&stream);
    return state == Z_STREAM_END ? inflated : QByteArray();
}

QByteArray inflateIfCompressed(const QByteArray& data)
{
    return data.startsWith("\x1f\x8b") ? inflateGzip(data) : data;
}

bool namesForeignPicture(const QXmlStreamAttribute& attribute)
{
    return attribute.qualifiedName().endsWith("href") &&
           readDataAddress(attribute.value().trimmed().toString()).isNull();
}

bool reachesOutside(const QXmlStreamReader& reader)
{
    if (reader.isProcessingInstruction())
        return reader.processingInstructionTarget() == "xml-stylesheet";
    if (!reader.isStartElement() || !reader.qualifiedName().endsWith("image"))
        return false;
    const QXmlStreamAttributes attributes = reader.attributes();
    return std::any_of(attributes.begin(), attributes.end(), namesForeignPicture);
}

/// Reads as the renderer does, without namespaces.
bool isHarmless(const QByteArray& xml)
{
    QXmlStreamReader reader(xml);
    reader.setNamespaceProcessing(false);
    SvgCost cost;
    while (!reader.atEnd()) {
        reader.readNext();
        if (!cost.add(reader) || reachesOutside(reader))
            return false;
    }
    return !reader.hasError() && cost.isAffordable();
}

} // namespace

std::unique_ptr<QSvgRenderer> loadSafeSvg(const QByteArray& data)
{
    const QByteArray xml = inflateIfCompressed(data);
    if (!isHarmless(xml))
        return nullptr;
    auto renderer = std::make_unique<QSvgRenderer>();
    // An animation would start a timer.
    renderer->setFramesPerSecond(0);
    return renderer->load(xml) ? std::move(renderer) : nullptr;
}

/// However large it is shown, since nobody sees more than a page at a time.
static double estimatePainting(const QByteArray& data)
{
    const std::unique_ptr<QSvgRenderer> renderer = loadSafeSvg(data);
    return renderer ? std::max(countSvgLayers(*renderer) - FewLayers, 0.0) * WorkOfLayer : 0;
}

SvgWork estimateSvgWork(const QByteArray& data)
{
    QXmlStreamReader reader(inflateIfCompressed(data));
    reader.setNamespaceProcessing(false);
    SvgCost cost;
    SvgWork work;
    while (!reader.atEnd()) {
        reader.readNext();
        if (!cost.add(reader))
            return work;
        if (!reader.isStartElement())
            continue;
        for (const QXmlStreamAttribute& attribute : reader.attributes()) {
            if (attribute.qualifiedName().endsWith("href"))
                work.loading += estimateWork(readAddressedData(attribute.value().trimmed().toString()));
        }
    }
    if (!cost.isAffordable())
        return work;
    const qint64 parts = cost.getParts();
    work.loading += parts * (parts > MostPartsOfDiagram ? WorkOfPart : WorkOfPartOfDiagram);
    if (parts > FewParts)
        work.painting = estimatePainting(data);
    return work;
}

} // namespace zeb::diagram::report
