#include "module_diagram/report/content/safetextdocument.h"

#include "module_diagram/report/content/rasterimage.h"

#include <QAbstractTextDocumentLayout>
#include <QRegularExpression>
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
/// An empty cell of a table costs as much as a letter. Several tables may look larger here than they are.
constexpr qint64 MaxCells = MaxLetters, MaxCellsOfSeveral = 10 * MaxCells;
/// In pixels, or per cent for the height of lines.
constexpr double MaxLength = 10'000;
/// For all letters together; far below the number at which the layout begins anew from 0, and then never ends.
constexpr double MaxExtent = 30'000'000;

// In milliseconds.
constexpr double MaxWorkOfPictures = 10'000;
constexpr double WorkOfLetter = 0.0015;
constexpr double WorkOfTag = 0.03;
/// So many times as much, for each table around a text.
constexpr double WorkOfTable = 1.55;
/// Long reports have hundred thousands of texts that are one number; no picture that takes long has room in these.
constexpr int MaxLengthOfNumber = 500;
constexpr double WorkOfNumber = 0.005;

QImage createPlaceholder()
{
    QImage image(16, 16, QImage::Format_RGB32);
    image.fill(QColor(230, 230, 230));
    return image;
}

QString decode(const QUrl& address)
{
    return QUrl::fromPercentEncoding(address.toEncoded());
}

bool isDeeperThan(int levels, const QTextFrame* frame)
{
    const QList<QTextFrame*> inner = frame->childFrames();
    return std::any_of(inner.begin(), inner.end(),
                       [levels](const QTextFrame* child) { return levels == 0 || isDeeperThan(levels - 1, child); });
}

/// Letters and digits of a tag may be written as their numbers.
QString readReferences(const QString& html)
{
    static const QRegularExpression reference("&#(x?)0*([0-9a-f]{1,3});", QRegularExpression::CaseInsensitiveOption);
    QString text;
    int copied = 0;
    for (auto references = reference.globalMatch(html); references.hasNext();) {
        const QRegularExpressionMatch found = references.next();
        const int base = found.capturedLength(1) > 0 ? 16 : 10;
        text.append(html.midRef(copied, found.capturedStart() - copied));
        text.append(QChar(found.capturedRef(2).toInt(nullptr, base)));
        copied = found.capturedEnd();
    }
    return text.append(html.midRef(copied));
}

/// Qt makes as many columns as the widest row has, also where other rows end early.
bool hasTooManyCells(const QString& html)
{
    static const QRegularExpression part("<\\s*(table|tr|td|th)\\b|(?:col|row)span\\W*(\\d+)",
                                         QRegularExpression::CaseInsensitiveOption);
    const bool hasReferences = html.contains("&#");
    qint64 tables = 0, rows = 1, cells = 0, rowStart = 0, widest = 0;
    for (auto parts = part.globalMatch(hasReferences ? readReferences(html) : html); parts.hasNext();) {
        const QRegularExpressionMatch found = parts.next();
        const QString tag = found.captured(1).toLower();
        tables += tag == "table";
        if (tag == "tr") {
            ++rows;
            rowStart = cells;
        } else if (tag != "table") {
            cells += tag.isEmpty() ? std::min(found.captured(2).toDouble(), double(MaxCells)) : 1;
        }
        widest = std::max(widest, cells - rowStart);
    }
    // The cells of a row may stand before and behind an inner table.
    return tables > 1 ? rows * cells > MaxCellsOfSeveral : rows * widest > MaxCells;
}

bool isTooLarge(const QTextDocument& document)
{
    double longest = 0, lineFactor = 1;
    for (const QTextFormat& format : document.allFormats()) {
        const QMap<int, QVariant> properties = format.properties();
        for (auto property = properties.begin(); property != properties.end(); ++property) {
            const double length = std::abs(property->toDouble());
            if (property.key() == QTextFormat::ObjectIndex)
                continue;
            if (!(length <= MaxLength))
                return true;
            longest = std::max(longest, length);
            if (property.key() == QTextFormat::LineHeight)
                lineFactor = std::max(lineFactor, length / 100);
        }
    }
    return longest * lineFactor * document.characterCount() > MaxExtent;
}

} // namespace

SafeTextDocument::SafeTextDocument(QObject* parent)
    : QTextDocument(parent)
{
    setDefaultFont(QFont("Arial", 10));
}

void SafeTextDocument::setHtml(const QString& html)
{
    if (!findChild<QAbstractTextDocumentLayout*>()) {
        importHtml(html);
        return;
    }
    // A document with a layout lays out at once what it gets, so another one looks at it first.
    SafeTextDocument probe;
    if (probe.importHtml(html))
        QTextDocument::setHtml(html);
    else
        setPlainText(probe.toPlainText());
}

bool SafeTextDocument::importHtml(const QString& html)
{
    static const QRegularExpression tag("<[^>]*>");
    if (html.count('<') > MaxTags || hasTooManyCells(html)) {
        setPlainText(QString(html).remove(tag).left(MaxLetters));
        return false;
    }
    QTextDocument::setHtml(html);
    if (characterCount() <= MaxLetters && !isDeeperThan(MaxTableDepth, rootFrame()) && !isTooLarge(*this))
        return true;
    setPlainText(toPlainText().left(MaxLetters));
    return false;
}

void SafeTextDocument::setText(const QString& text)
{
    if (Qt::mightBeRichText(text))
        setHtml(text);
    else
        setPlainText(text.left(MaxLetters));
}

double estimateTextWork(const QString& html)
{
    if (html.size() <= MaxLengthOfNumber)
        return WorkOfNumber;
    SafeTextDocument document;
    document.setHtml(html);
    double ofPictures = document.getWorkOfPictures();
    for (const QTextFormat& format : document.allFormats()) {
        if (format.isImageFormat())
            ofPictures += estimateWork(readAddressedData(decode(QUrl(format.toImageFormat().name()))));
    }
    double ofText = document.characterCount() * WorkOfLetter + std::min(html.count('<'), MaxTags) * WorkOfTag;
    for (int depth = 0; depth < MaxTableDepth && isDeeperThan(depth, document.rootFrame()); ++depth)
        ofText *= WorkOfTable;
    return ofPictures + ofText;
}

/// Never answers with nothing: Qt would then read the file itself.
QVariant SafeTextDocument::loadResource(int type, const QUrl& name)
{
    if (type != ImageResource)
        return QString(" ");
    const QString address = decode(name);
    m_WorkOfPictures += estimateWork(readAddressedData(address));
    QImage image = m_WorkOfPictures < MaxWorkOfPictures ? readDataAddress(address) : QImage();
    if (image.isNull())
        image = createPlaceholder();
    addResource(type, name, image);
    return image;
}

} // namespace zeb::diagram::report
