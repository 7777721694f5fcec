#include "module_diagram/report/content/safesvg.h"

#include "module_diagram/report/content/rasterimage.h"
#include "module_diagram/report/content/svgcost.h"

#include <QXmlStreamReader>
#include <QtEndian>

#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace zeb::diagram::report {

namespace {

constexpr qint64 MaxInflatedSize = 256 << 20;
/// In milliseconds, for all pictures inside together.
constexpr double MaxWorkOfPictures = 10'000;
/// The first tags end within so many bytes.
constexpr qint64 HeadSize = 1 << 14;
/// What numbers of a length or a place may be.
constexpr double MaxLength = 1e9;
/// Where reading it would take too long. It has room for a line of text.
constexpr QSize SomeSize(100, 20);

bool isCompressed(const QByteArray& data)
{
    constexpr int LeastSize = 18;
    return data.size() >= LeastSize && data.startsWith("\x1f\x8b");
}

/// Stops soon after so many bytes. Empty when the data are damaged before that.
QByteArray inflateGzip(const QByteArray& data, qint64 limit)
{
    z_stream stream{};
    if (inflateInit2(&stream, MAX_WBITS + 16) != Z_OK)
        return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.constData()));
    stream.avail_in = data.size();

    QByteArray inflated;
    char block[HeadSize];
    int state = Z_OK;
    while (state == Z_OK && inflated.size() < limit) {
        stream.next_out = reinterpret_cast<Bytef*>(block);
        stream.avail_out = sizeof block;
        state = inflate(&stream, Z_NO_FLUSH);
        inflated.append(block, sizeof block - stream.avail_out);
    }
    inflateEnd(&stream);
    return state == Z_STREAM_END || inflated.size() >= limit ? inflated : QByteArray();
}

/// Adds what the pictures inside take to decode, and decodes none of those that take too long together.
bool reachesOutside(const QXmlStreamReader& reader, double& workOfPictures)
{
    if (reader.isProcessingInstruction())
        return reader.processingInstructionTarget() == "xml-stylesheet";
    if (!reader.isStartElement() || !reader.qualifiedName().endsWith("image"))
        return false;
    const QXmlStreamAttributes attributes = reader.attributes();
    return std::any_of(attributes.begin(), attributes.end(), [&](const QXmlStreamAttribute& attribute) {
        if (!attribute.qualifiedName().endsWith("href"))
            return false;
        const QByteArray picture = readAddressedData(attribute.value().trimmed().toString());
        workOfPictures += estimateWork(picture);
        return workOfPictures <= MaxWorkOfPictures && readRasterImage(picture).isNull();
    });
}

enum class Verdict { Harmless, Invalid, TooMuch };

/// Reads as the renderer does, without namespaces.
Verdict judge(const QByteArray& xml)
{
    QXmlStreamReader reader(xml);
    reader.setNamespaceProcessing(false);
    SvgCost cost(xml.size());
    double workOfPictures = 0;
    while (!reader.atEnd()) {
        reader.readNext();
        if (!cost.add(reader))
            return Verdict::TooMuch;
        if (reachesOutside(reader, workOfPictures))
            return Verdict::Invalid;
        if (workOfPictures > MaxWorkOfPictures)
            return Verdict::TooMuch;
    }
    if (reader.hasError())
        return Verdict::Invalid;
    return cost.isAffordable() ? Verdict::Harmless : Verdict::TooMuch;
}

std::vector<double> readNumbers(const QXmlStreamAttributes& attributes, const char* name)
{
    std::vector<double> numbers;
    for (const QString& text : attributes.value(QLatin1String(name)).toString().split(' ', Qt::SkipEmptyParts)) {
        bool isNumber = false;
        numbers.push_back(text.toDouble(&isNumber));
        if (!isNumber || std::abs(numbers.back()) > MaxLength)
            return {};
    }
    return numbers;
}

/// Not valid unless both are plain lengths. A long one may stand there as 1.6e+06.
QSize readWidthAndHeight(const QXmlStreamAttributes& attributes)
{
    const std::vector<double> width = readNumbers(attributes, "width"), height = readNumbers(attributes, "height");
    const bool isPlain = width.size() == 1 && height.size() == 1 && width[0] >= 1 && height[0] >= 1;
    return isPlain ? QSize(int(width[0]), int(height[0])) : QSize();
}

/// A diagram tells no size, but begins with an invisible sheet as large as itself.
QSize readSizeOfDiagram(QXmlStreamReader& reader)
{
    bool isInvisible = false;
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement)
            continue;
        const QXmlStreamAttributes attributes = reader.attributes();
        if (reader.name() == "g")
            isInvisible = attributes.value("fill-opacity") == "0" && attributes.value("stroke") == "none";
        else if (reader.name() == "rect" && isInvisible && attributes.value("x") == "0" && attributes.value("y") == "0")
            return readWidthAndHeight(attributes);
        else if (reader.name() != "title" && reader.name() != "desc" && reader.name() != "defs")
            break;
    }
    return {};
}

bool isDiagram(const QByteArray& xml)
{
    QXmlStreamReader reader(xml.left(HeadSize));
    reader.setNamespaceProcessing(false);
    return reader.readNextStartElement() && readSizeOfDiagram(reader).isValid();
}

/// Not valid where more would have to be read.
QSize readSizeFromHead(const QByteArray& head)
{
    QXmlStreamReader reader(head);
    reader.setNamespaceProcessing(false);
    if (!reader.readNextStartElement() || reader.name() != "svg")
        return {};
    const QXmlStreamAttributes attributes = reader.attributes();
    if (attributes.hasAttribute("width") || attributes.hasAttribute("height"))
        return readWidthAndHeight(attributes);
    if (!attributes.hasAttribute("viewBox"))
        return readSizeOfDiagram(reader);
    const std::vector<double> box = readNumbers(attributes, "viewBox");
    return box.size() == 4 ? QSizeF(box[2], box[3]).toSize() : QSize();
}

} // namespace

qint64 getSvgLength(const QByteArray& data)
{
    // Compressed data end with the length of their content.
    return isCompressed(data) ? qFromLittleEndian<quint32>(data.constData() + data.size() - sizeof(quint32))
                              : data.size();
}

std::unique_ptr<QSvgRenderer> loadSafeSvg(const QByteArray& data, bool* isTooMuch, SvgTexts* texts)
{
    const bool isHuge = isCompressed(data) && getSvgLength(data) > MaxInflatedSize;
    const QByteArray xml = isCompressed(data) && !isHuge ? inflateGzip(data, getSvgLength(data)) : data;
    const Verdict verdict = isHuge ? Verdict::TooMuch : judge(xml);
    if (isTooMuch)
        *isTooMuch = verdict == Verdict::TooMuch;
    if (verdict != Verdict::Harmless)
        return nullptr;
    auto renderer = std::make_unique<QSvgRenderer>();
    // An animation would start a timer.
    renderer->setFramesPerSecond(0);
    const bool hasTexts = texts && isDiagram(xml);
    return renderer->load(hasTexts ? texts->takeFrom(xml) : xml) ? std::move(renderer) : nullptr;
}

QSize readSvgSize(const QByteArray& data)
{
    const QSize size = readSizeFromHead(isCompressed(data) ? inflateGzip(data, HeadSize) : data);
    if (size.isValid())
        return size;
    bool isTooMuch = false;
    const std::unique_ptr<QSvgRenderer> renderer = loadSafeSvg(data, &isTooMuch);
    return renderer ? renderer->defaultSize() : isTooMuch ? SomeSize : QSize();
}

} // namespace zeb::diagram::report
