/*
 * Helps to save pictures: it lists the formats for dialogs, tells what a format can hold,
 * allocates large images with a check of the memory, and wraps a device so that writing can be
 * stopped.
 */
#include "module_grab/imagefile.h"

#include "kernel/log/warn.h"
#include "kernel/util/meminfo.h"

#include <QImageWriter>

#include <algorithm>
#include <limits>

using zeb::log::warn;

namespace zeb::grab {

namespace {

constexpr int LargestIcon = 256;

bool isOfIcons(const QByteArray& format)
{
    static const QList<QByteArray> ofIcons{"ico", "cur", "icns"};
    // Formats are compared in lower case, as callers may pass "ICO".
    return ofIcons.contains(format.toLower());
}

} // namespace

QStringList createImageFilters()
{
    QStringList filters;
    for (const QByteArray& format : QImageWriter::supportedImageFormats())
        if (!isOfIcons(format))
            filters << QString("%1-File (*.%2)").arg(QString(format).toUpper(), QString(format).toLower());
    return filters;
}

bool canHold(const QByteArray& format, const QSize& pixels)
{
    // The longer edge decides: 256 x 256 passes, 257 x 16 does not.
    if (!isOfIcons(format) || std::max(pixels.width(), pixels.height()) <= LargestIcon)
        return true;
    warn(QString("%1 x %2 pixels are too many for an icon").arg(pixels.width()).arg(pixels.height()));
    return false;
}

bool keepsAlpha(const QByteArray& format)
{
    static const QList<QByteArray> withAlpha{"png", "tif", "tiff", "webp"};
    return isOfIcons(format) || withAlpha.contains(format.toLower());
}

QImage allocateImage(qint64 width, qint64 height)
{
    QImage image;
    // Four bytes a pixel, multiplied as double so that the product cannot overflow: 20000 x 10000
    // pixels need 800 million bytes.
    if (height <= std::numeric_limits<int>::max() && 4.0 * width * height <= zeb::util::MemInfo::getAvailableMemory())
        image = QImage(int(width), int(height), QImage::Format_ARGB32);
    if (image.isNull())
        warn(QString("Couldn't create image buffer with size (%1 x %2)").arg(width).arg(height));
    return image;
}

StoppableFile::StoppableFile(QIODevice& device, const std::function<bool()>& goOn)
    : m_Device(device)
    , m_GoOn(goOn)
{
    // Without a buffer each write asks goOn(), and the positions of both devices stay together.
    open(device.openMode() | Unbuffered);
}

} // namespace zeb::grab
