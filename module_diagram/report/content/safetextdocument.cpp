#include "module_diagram/report/content/safetextdocument.h"

#include "module_diagram/report/content/rasterimage.h"

#include <QUrl>

namespace zeb::diagram::report {

namespace {

QImage createPlaceholder()
{
    QImage image(16, 16, QImage::Format_RGB32);
    image.fill(QColor(230, 230, 230));
    return image;
}

} // namespace

SafeTextDocument::SafeTextDocument(QObject* parent)
    : QTextDocument(parent)
{
    setDefaultFont(QFont("Arial", 10));
}

/// Never answers with nothing: Qt would then read the file itself.
QVariant SafeTextDocument::loadResource(int type, const QUrl& name)
{
    if (type != ImageResource)
        return QString(" ");
    QImage image = readDataAddress(QUrl::fromPercentEncoding(name.toEncoded()));
    if (image.isNull())
        image = createPlaceholder();
    addResource(type, name, image);
    return image;
}

} // namespace zeb::diagram::report
