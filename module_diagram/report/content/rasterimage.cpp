#include "module_diagram/report/content/rasterimage.h"

#include "kernel/util/meminfo.h"

#include <QBuffer>
#include <QImageReader>

namespace zeb::diagram::report {

namespace {

constexpr int DefaultDotsPerMeter = 3780;

bool isRasterFormat(const QByteArray& format)
{
    static const QByteArrayList formats =
        QByteArray("png jpeg jpg bmp gif pbm pgm ppm xbm xpm ico tiff tif webp tga wbmp").split(' ');
    return formats.contains(format);
}

/// Twice: painting and saving convert the picture.
bool fitsIntoMemory(QSize size, QImage::Format format)
{
    const int bytesPerPixel = QImage::toPixelFormat(format).bitsPerPixel() > 32 ? 8 : 4;
    return 2.0 * size.width() * size.height() * bytesPerPixel < double(zeb::util::MemInfo::getAvailableMemory());
}

QImage refuse(QString* error, const QString& reason)
{
    if (error)
        *error = reason;
    return QImage();
}

} // namespace

QImage readRasterImage(QIODevice& device, QString* error)
{
    const QByteArray format = QImageReader::imageFormat(&device);
    if (!isRasterFormat(format))
        return refuse(error, QObject::tr("Unsupported image format"));

    QImageReader reader(&device, format);
    reader.setAutoDetectImageFormat(false);
    const QSize size = reader.size();
    if (size.isEmpty())
        return refuse(error, QObject::tr("Unable to read image data"));
    if (!fitsIntoMemory(size, reader.imageFormat()))
        return refuse(error, QObject::tr("The image does not fit into the free memory"));

    // The decoders fill an image that suits them, and leave its resolution alone when the data have none.
    QImage image(size, reader.imageFormat());
    image.setDotsPerMeterX(DefaultDotsPerMeter);
    image.setDotsPerMeterY(DefaultDotsPerMeter);
    return reader.read(&image) ? image : refuse(error, reader.errorString());
}

QImage readRasterImage(const QByteArray& data)
{
    QBuffer buffer;
    buffer.setData(data);
    buffer.open(QIODevice::ReadOnly);
    return readRasterImage(buffer);
}

QImage readDataAddress(const QString& address)
{
    // The last marker, as Qt's SVG reader takes it: both must see the same bytes.
    const QLatin1String marker("base64,");
    const int position = address.lastIndexOf(marker);
    if (!address.startsWith("data:") || position < 0)
        return QImage();
    return readRasterImage(QByteArray::fromBase64(address.midRef(position + marker.size()).toLatin1()));
}

} // namespace zeb::diagram::report
