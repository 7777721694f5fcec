#include "module_diagram/report/content/rasterimage.h"

#include "kernel/util/meminfo.h"

#include <QBuffer>
#include <QImageReader>

#include <algorithm>

namespace zeb::diagram::report {

namespace {

constexpr int DefaultDotsPerMeter = 3780;

// In milliseconds, on a slow machine.
constexpr double DecodingOfByte = 1e-5;
constexpr double ScalingOfPixel = 5e-5;
/// No picture of anything is packed more tightly: photographs to a half, drawings to a thirtieth, a small model before
/// much background to a hundredth. What is all equal goes down to a thousandth.
constexpr double UsualCompression = 200;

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
    // A camera that was held upright only notes that.
    reader.setAutoTransform(true);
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

double estimateWork(const QByteArray& data)
{
    QBuffer buffer;
    buffer.setData(data);
    buffer.open(QIODevice::ReadOnly);
    // An SVG would open files to tell its size.
    const QByteArray format = QImageReader::imageFormat(&buffer);
    if (!isRasterFormat(format))
        return 0;
    const QImageReader reader(&buffer, format);
    const QSize size = reader.size();
    if (size.isEmpty())
        return 0;
    const double pixels = double(size.width()) * size.height();
    const double bytes = pixels * QImage::toPixelFormat(reader.imageFormat()).bitsPerPixel() / 8;
    const double unexplained = 1 - data.size() * UsualCompression / bytes;
    return std::max(0.0, unexplained) * (bytes * DecodingOfByte + pixels * ScalingOfPixel);
}

QByteArray readAddressedData(const QString& address)
{
    // The last marker, as Qt's SVG reader takes it: both must see the same bytes.
    const QLatin1String marker("base64,");
    const int position = address.lastIndexOf(marker);
    if (!address.startsWith("data:") || position < 0)
        return {};
    return QByteArray::fromBase64(address.midRef(position + marker.size()).toLatin1());
}

QImage readDataAddress(const QString& address)
{
    const QByteArray data = readAddressedData(address);
    return data.isEmpty() ? QImage() : readRasterImage(data);
}

} // namespace zeb::diagram::report
