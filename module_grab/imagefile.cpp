#include "module_grab/imagefile.h"

#include <QImageWriter>

namespace zeb::grab {

QStringList createImageFilters()
{
    static const QList<QByteArray> ofIcons{"ico", "cur", "icns"};
    QStringList filters;
    for (const QByteArray& format : QImageWriter::supportedImageFormats())
        if (!ofIcons.contains(format.toLower()))
            filters << QString("%1-File (*.%2)").arg(QString(format).toUpper(), QString(format).toLower());
    return filters;
}

StoppableFile::StoppableFile(QIODevice& device, const std::function<bool()>& goOn)
    : m_Device(device)
    , m_GoOn(goOn)
{
    open(device.openMode() | Unbuffered);
}

} // namespace zeb::grab
