/*
 * Extends the XML stream reader with checked attribute values, child traversal without recursion
 * into skipped elements, and limits on what a report may cost. The element count and the time
 * budget are shared by all calls on one reader, and exceeding the count, or the budget in
 * demand(), raises a stream error that ends the reading loops.
 */
#include "module_diagram/report/storage/reportreader.h"

#include <QFile>
#include <QFileInfo>

#include <cmath>

namespace zeb::diagram::report {

namespace {

constexpr float MaxLength = 1e6f;
constexpr qint64 MaxSourceSize = qint64(1) << 29;
/// Each takes a kilobyte once it is shown.
constexpr int MaxElements = 500'000;

} // namespace

bool ReportReader::has(const char* attribute) const
{
    return attributes().hasAttribute(QLatin1String(attribute));
}

QString ReportReader::getText(const char* attribute) const
{
    return attributes().value(QLatin1String(attribute)).toString();
}

std::optional<float> ReportReader::getLength(const char* attribute) const
{
    bool isNumber = false;
    const float length = getText(attribute).toFloat(&isNumber);
    // NaN fails the comparison as infinity does, so neither gets through.
    return isNumber && std::abs(length) <= MaxLength ? std::optional(length) : std::nullopt;
}

float ReportReader::getLengthOrZero(const char* attribute, float missing) const
{
    // With a default of 5, a missing attribute gives 5, "abc" gives 0 and "12.5" gives 12.5.
    return has(attribute) ? getLength(attribute).value_or(0) : missing;
}

std::optional<QColor> ReportReader::getNamedColor(const char* attribute) const
{
    const QString text = getText(attribute);
    return QColor::isValidColor(text) ? std::optional(QColor(text)) : std::nullopt;
}

std::optional<QColor> ReportReader::getColor(const char* attribute) const
{
    bool isNumber = false;
    const QRgb argb = getText(attribute).toUInt(&isNumber);
    // The number is tried first: "4278190080" is opaque black, while "#ff0000" is no number and is
    // read as a name. fromRgba() keeps the alpha value.
    return isNumber ? QColor::fromRgba(argb) : getNamedColor(attribute);
}

void ReportReader::readChildren(const std::function<bool()>& readChild, const std::function<void()>& skipInner)
{
    // Counts the skipped elements that are still open. A refused child with one child inside takes
    // it to 1, 2, 1 and 0; the next end tag is the parent's own and ends the loop. A readChild
    // that returns true must therefore have read up to its child's end tag.
    int skipped = 0;
    while (!atEnd()) {
        readNext();
        if (isEndElement() && skipped-- == 0)
            return;
        if (!isStartElement())
            continue;
        if (++m_ElementCount > MaxElements)
            return raiseError(QObject::tr("The report has more than %1 elements").arg(MaxElements));
        if (skipped > 0)
            skipInner();
        if (skipped > 0 || !readChild())
            ++skipped;
    }
}

std::optional<QString> ReportReader::readContent()
{
    // Not readElementText(), which follows children by recursion.
    QString content;
    // The depth starts at 1 for the current element, and its end tag brings it to 0.
    for (int depth = 1; depth > 0 && !atEnd();) {
        readNext();
        depth += isStartElement() - isEndElement();
        if (isCharacters() || isEntityReference())
            content += text();
    }
    return hasError() ? std::nullopt : std::optional(content.trimmed());
}

bool ReportReader::readEmptyContent()
{
    if (readNext() == EndElement)
        return true;
    // From a child's start tag, the first skip ends only that child, so a second one is needed to
    // reach the end of the current element. A comment or a line break also counts as content.
    if (isStartElement())
        skipCurrentElement();
    skipCurrentElement();
    return false;
}

bool ReportReader::spend(double milliseconds)
{
    if (milliseconds > m_MillisecondsLeft)
        return false;
    m_MillisecondsLeft -= milliseconds;
    return true;
}

void ReportReader::demand(double milliseconds)
{
    if (!spend(milliseconds))
        raiseError(QObject::tr("The report would keep the program busy for minutes"));
}

void ReportReader::startPage()
{
    // A project's document keeps one count and one budget for all that this reader reads.
    if (m_Access == FileAccess::None)
        return;
    m_ElementCount = 0;
    m_MillisecondsLeft = MaxMilliseconds;
}

std::unique_ptr<QFile> ReportReader::openSource(const QString& path, QString* error) const
{
    auto file = std::make_unique<QFile>(path);
    QString reason;
    if (m_Access == FileAccess::None)
        reason = QObject::tr("A document of a project opens no files");
    else if (!QFileInfo(path).isFile())
        reason = QObject::tr("File not found");
    else if (file->size() > MaxSourceSize)
        reason = QObject::tr("The file is too large");
    else if (!file->open(QIODevice::ReadOnly))
        reason = file->errorString();
    else
        return file;

    if (error)
        *error = reason;
    return nullptr;
}

} // namespace zeb::diagram::report
