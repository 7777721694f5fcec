#include "module_diagram/report/content/safetextdocument.h"

#include "module_diagram/report/content/rasterimage.h"

#include <QTextFrame>
#include <QUrl>

#include <algorithm>

namespace zeb::diagram::report {

namespace {

/// Each level doubles the time that the layout takes.
constexpr int MaxTableDepth = 8;
/// For tags that are never closed, and for a word without end, the time goes by the square of their number.
constexpr int MaxTags = 20'000;
constexpr int MaxLetters = 50'000;

QImage createPlaceholder()
{
    QImage image(16, 16, QImage::Format_RGB32);
    image.fill(QColor(230, 230, 230));
    return image;
}

bool isDeeperThan(int levels, const QTextFrame* frame)
{
    const QList<QTextFrame*> inner = frame->childFrames();
    return std::any_of(inner.begin(), inner.end(),
                       [levels](const QTextFrame* child) { return levels == 0 || isDeeperThan(levels - 1, child); });
}

} // namespace

SafeTextDocument::SafeTextDocument(QObject* parent)
    : QTextDocument(parent)
{
    setDefaultFont(QFont("Arial", 10));
}

void SafeTextDocument::setHtml(const QString& html)
{
    if (html.count('<') <= MaxTags)
        QTextDocument::setHtml(html);
    else
        setPlainText(html);
    if (characterCount() > MaxLetters || isDeeperThan(MaxTableDepth, rootFrame()))
        setPlainText(toPlainText().left(MaxLetters));
}

void SafeTextDocument::setText(const QString& text)
{
    if (Qt::mightBeRichText(text))
        setHtml(text);
    else
        setPlainText(text.left(MaxLetters));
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
