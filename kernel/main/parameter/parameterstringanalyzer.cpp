#include "kernel/main/parameter/parameterstringanalyzer.h"

#include <algorithm>

namespace zeb::util {

namespace {

constexpr int NotFound = -1;

int skipBlanks(const QString& text, int position)
{
    while (position < text.size() && text[position].isSpace())
        ++position;
    return position;
}

/// The quote that ends the quoted text at this position; NotFound when the text goes on after it.
int findClosingQuote(const QString& text, int opening)
{
    for (int i = opening + 1; i < text.size(); ++i) {
        if (text[i] == '\\') {
            ++i;
        } else if (text[i] == '"') {
            const int next = skipBlanks(text, i + 1);
            return next == text.size() || text[next] == ',' || text[next] == ']' ? i : NotFound;
        }
    }
    return NotFound;
}

struct Structure
{
    /// Commas outside quotes and closed brackets.
    std::vector<int> separators;
    /// The bracket that closes a list which begins with the first character.
    int firstListEnd = NotFound;
};

/// One pass over the text: commas inside a list are dropped when its closing bracket turns up, so
/// that a bracket that is never closed hides none.
Structure analyze(const QString& text)
{
    Structure result;
    std::vector<int> openBrackets;
    bool atItemStart = true;
    for (int i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == '"' && atItemStart) {
            const int closing = findClosingQuote(text, i);
            if (closing != NotFound)
                i = closing;
        } else if (c == '[') {
            openBrackets.push_back(i);
        } else if (c == ']' && !openBrackets.empty()) {
            const int opening = openBrackets.back();
            openBrackets.pop_back();
            while (!result.separators.empty() && result.separators.back() > opening)
                result.separators.pop_back();
            if (opening == 0)
                result.firstListEnd = i;
        } else if (c == ',') {
            result.separators.push_back(i);
        }
        atItemStart = c == ',' || c == '[' || (atItemStart && c.isSpace());
    }
    return result;
}

bool isPlain(QChar c)
{
    return c.isLetterOrNumber() || QStringLiteral("_ -.:/").contains(c);
}

} // namespace

std::vector<QString> ParameterStringAnalyzer::findParameters(const QString& text)
{
    if (text.isEmpty())
        return {};

    std::vector<QString> parameters;
    int begin = 0;
    for (const int separator : analyze(text).separators) {
        parameters.push_back(text.mid(begin, separator - begin));
        begin = separator + 1;
    }
    parameters.push_back(text.mid(begin));
    return parameters;
}

bool ParameterStringAnalyzer::isList(const QString& text)
{
    return text.startsWith('[') && analyze(text).firstListEnd == text.size() - 1;
}

QString ParameterStringAnalyzer::unquote(const QString& argument)
{
    const QString quoted = argument.trimmed();
    if (!quoted.startsWith('"') || findClosingQuote(quoted, 0) != quoted.size() - 1)
        return quoted;

    QString text;
    for (int i = 1; i < quoted.size() - 1; ++i) {
        const QChar next = quoted[i + 1];
        if (quoted[i] == '\\' && (next == '"' || next == '\\' || next == 'n')) {
            text += next == 'n' ? QChar('\n') : next;
            ++i;
        } else {
            text += quoted[i];
        }
    }
    return text;
}

QString quoteArgument(const QString& text)
{
    // The blanks around an item of a list do not belong to it.
    if (std::all_of(text.begin(), text.end(), isPlain) && text == text.trimmed())
        return text;

    QString escaped = text;
    escaped.replace('\\', "\\\\").replace('"', "\\\"").replace('\n', "\\n");
    return '"' + escaped + '"';
}

QString exactArgument(double number)
{
    return QString::number(number, 'g', QLocale::FloatingPointShortest);
}

} // namespace zeb::util
