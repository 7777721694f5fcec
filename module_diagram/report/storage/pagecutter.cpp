#include "module_diagram/report/storage/pagecutter.h"

#include <cstring>

namespace zeb::diagram::report {

namespace {

/// What begins and ends so holds no tags.
constexpr std::pair<const char*, const char*> Sections[] = {{"<![CDATA[", "]]>"}, {"<!--", "-->"}, {"<?", "?>"}};

bool isAt(const char* text, const char* start)
{
    return std::strncmp(text, start, std::strlen(start)) == 0;
}

bool isTagAt(const char* text, const char* tag)
{
    return isAt(text, tag) && std::strchr(" \t\r\n/>", text[std::strlen(tag)]);
}

/// The ">" of the tag that starts there; negative when there is none.
int findTagEnd(const QByteArray& xml, int start)
{
    char quote = 0;
    for (int i = start; i < xml.size(); ++i) {
        const char c = xml[i];
        if (!quote && c == '>')
            return i;
        if (c == quote)
            quote = 0;
        else if (!quote && (c == '"' || c == '\''))
            quote = c;
    }
    return -1;
}

/// The end mark of the section that starts at a "<"; the "<" itself where none does, and negative where it has no end.
int skipSection(const QByteArray& xml, int start)
{
    for (const auto& [open, close] : Sections) {
        if (isAt(xml.constData() + start, open))
            return xml.indexOf(close, start + int(std::strlen(open)));
    }
    return start;
}

bool isInUtf8(const QByteArray& xml)
{
    const QByteArray declaration = xml.left(xml.indexOf('>')).toLower();
    return !declaration.contains("encoding") || declaration.contains("utf-8");
}

} // namespace

std::optional<CutReport> cutIntoPages(const QByteArray& xml)
{
    if (!isInUtf8(xml))
        return {};
    CutReport report;
    int copied = 0, pageStart = -1;
    for (int position = xml.indexOf('<'); position >= 0; position = xml.indexOf('<', position + 1)) {
        const int tag = position;
        position = skipSection(xml, tag);
        if (position != tag) {
            if (position < 0)
                return {};
            continue;
        }
        const char* const text = xml.constData() + tag;
        const bool opens = isTagAt(text, "<page"), closes = isTagAt(text, "</page");
        // A document type may change what stands behind it.
        if (isAt(text, "<!") || (opens && pageStart >= 0) || (closes && pageStart < 0))
            return {};
        if (!opens && !closes)
            continue;
        position = findTagEnd(xml, tag);
        if (position < 0)
            return {};
        if (closes) {
            report.pages.push_back({xml, pageStart, position + 1 - pageStart});
            copied = tag;
            pageStart = -1;
        } else if (xml[position - 1] == '/') {
            report.pages.emplace_back();
        } else {
            report.frame.append(xml.constData() + copied, position + 1 - copied);
            pageStart = tag;
        }
    }
    if (pageStart >= 0)
        return {};
    report.frame.append(xml.constData() + copied, xml.size() - copied);
    // A prefix that was declared outside would be unknown on the page.
    return report.frame.contains("xmlns") ? std::nullopt : std::optional(report);
}

} // namespace zeb::diagram::report
