/*
 * Holds a decoded picture together with its PNG bytes and moves both to and from the report.
 * Loading tries a linked source first and then embedded base64, which wins if both can be read.
 * Saving embeds the bytes, whatever the origin. setImage() discards the stored bytes, so code that
 * has matching ones must assign them after that call.
 */
#include "module_diagram/report/elements/elementimage.h"

#include "module_diagram/graphics/graphicspictures.h"
#include "module_diagram/report/channels.h"
#include "module_diagram/report/content/rasterimage.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QBuffer>
#include <QFile>
#include <QXmlStreamWriter>

#include <cmath>

namespace zeb::diagram::report {

namespace {

// It has no zero byte inside, so startsWith() compares it in full as a C string.
constexpr char PngSignature[] = "\x89PNG\r\n\x1a\n";

/// Empty when that fails.
QByteArray encode(const QImage& image)
{
    QByteArray png;
    QBuffer buffer(&png);
    if (!buffer.open(QIODevice::WriteOnly) || !image.save(&buffer, "png"))
        return {};
    // The bytes may be kept as long as the element, so the spare capacity from writing is given
    // back.
    png.squeeze();
    return png;
}

/// Whole millimetres, unless a side would be 0.
QSizeF getPhysicalSize(const QImage& image)
{
    // Pixels by 1000 over dots per metre: 800 pixels at 4000 give 200 mm. At 10000, 3 pixels are
    // 0.3 mm, which rounds to 0, so both exact sides are returned.
    const QSizeF exact(image.width() * 1000.0 / image.dotsPerMeterX(), image.height() * 1000.0 / image.dotsPerMeterY());
    const QSizeF whole(std::round(exact.width()), std::round(exact.height()));
    return whole.isEmpty() ? exact : whole;
}

} // namespace

ElementImage::ElementImage()
    : Element("Image")
{
}

graphics::GraphicsElement* ElementImage::createGraphics()
{
    return new graphics::GraphicsImage(this);
}

void ElementImage::setImage(const QImage& image)
{
    m_Image = image;
    m_Stored.clear();
    adjustSize();
}

void ElementImage::adjustSize()
{
    if (!m_Image.isNull())
        storeProportionalSize(getPhysicalSize(m_Image));
    Element::adjustSize();
}

bool ElementImage::loadInternal(ReportReader& reader)
{
    // Attributes must be read before readContent() moves the reader off the start tag.
    loadDefaultAttributes(reader);
    if (reader.has("src"))
        loadSource(reader, reader.getText("src"));
    const std::optional<QString> content = reader.readContent();
    if (content && !content->isEmpty())
        loadEmbedded(reader, *content);
    return content.has_value();
}

void ElementImage::loadSource(const ReportReader& reader, const QString& path)
{
    QString error;
    const std::unique_ptr<QFile> file = reader.openSource(path, &error);
    const QImage image = file ? readRasterImage(*file, &error) : QImage();
    if (image.isNull())
        warnInReport(QString("Could not load external image %1, %2").arg(path, error));
    else
        setImage(image);
}

void ElementImage::loadEmbedded(ReportReader& reader, const QString& base64)
{
    const QByteArray data = QByteArray::fromBase64(base64.toUtf8());
    // When the reader does not grant the estimated work, the data is not decoded and counts as not
    // loadable.
    const QImage image = reader.spend(estimateWork(data)) ? readRasterImage(data) : QImage();
    if (!image.isNull()) {
        setImage(image);
        // Keeping the original bytes spares encoding on the next save. Other formats are left out,
        // since m_Stored is written as PNG; they are encoded when first saved.
        if (data.startsWith(PngSignature))
            m_Stored = data;
        return;
    }
    warnInReport("Could not load embedded image");
    // With a picture from the linked source, that one will be saved and the unreadable bytes are
    // dropped.
    if (m_Image.isNull())
        m_Stored = data;
}

bool ElementImage::saveInternal(QXmlStreamWriter& writer) const
{
    // ElementList::save() goes on after this failure, because the element is not storable, but
    // stops at the one below.
    if (!isStorable()) {
        warnInReport("Could not save null-image!");
        return false;
    }
    if (m_Stored.isEmpty())
        m_Stored = encode(m_Image);
    if (m_Stored.isEmpty()) {
        warnInReport("Could not encode an image as PNG");
        return false;
    }
    writer.writeStartElement("img");
    saveDefaultAttributes(writer);
    writeBase64(writer, m_Stored);
    writer.writeEndElement();
    return true;
}

} // namespace zeb::diagram::report
