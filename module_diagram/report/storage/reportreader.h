#pragma once

#include <QColor>
#include <QXmlStreamReader>

#include <functional>
#include <memory>
#include <optional>

class QFile;

namespace zeb::diagram::report {

/// What the "src" of a picture or a script may name.
enum class FileAccess {
    None,        ///< documents of a project, which may be a stranger's
    RegularFiles ///< what the user typed, and report files that the user opened
};

/// Reads report XML. What is called on a start tag leaves the reader on the matching end tag, also after a failure.
class ReportReader : public QXmlStreamReader
{
public:
    /// The source is a device, a text, or XML in bytes.
    template <class Source>
    ReportReader(const Source& source, FileAccess access)
        : QXmlStreamReader(source)
        , m_Access(access)
    {
    }

    bool has(const char* attribute) const;
    /// Empty when the attribute is missing.
    QString getText(const char* attribute) const;
    /// Nothing when the attribute is missing, no number, not finite or beyond a kilometre.
    std::optional<float> getLength(const char* attribute) const;
    /// Likewise, but only a missing attribute gives the default: a bad one is 0.
    float getLengthOrZero(const char* attribute, float missing) const;
    /// A colour name or a form with "#".
    std::optional<QColor> getNamedColor(const char* attribute) const;
    /// Also a decimal ARGB value.
    std::optional<QColor> getColor(const char* attribute) const;

    /// Calls readChild on the start tag of each child. It returns false for one that it left alone, which is then
    /// skipped, with a call of skipInner on each start tag inside it. Too many of them in all are an error.
    void readChildren(const std::function<bool()>& readChild, const std::function<void()>& skipInner);
    /// The trimmed text, that of children included; nothing when the input ends before the element.
    std::optional<QString> readContent();
    /// Whether the end tag follows at once.
    bool readEmptyContent();

    /// All pictures and texts that are read together share one budget of milliseconds, since a few bytes can ask for
    /// hours of work. False, and nothing is taken, when so much is not left.
    bool spend(double milliseconds);
    /// Likewise, but too much is an error in the report.
    void demand(double milliseconds);
    /// What the user has written or opened may have any number of pages, so each has a budget of its own there. A
    /// stranger's document is read page by page anyway.
    void startPage();

    /// Null, with the reason in error, unless this is a regular file that may be and can be read.
    std::unique_ptr<QFile> openSource(const QString& path, QString* error = nullptr) const;

    /// The groups around the current tag.
    int groupDepth = 0;

private:
    FileAccess m_Access;
    int m_ElementCount = 0;
    static constexpr double MaxMilliseconds = 20'000;
    double m_MillisecondsLeft = MaxMilliseconds;
};

} // namespace zeb::diagram::report
