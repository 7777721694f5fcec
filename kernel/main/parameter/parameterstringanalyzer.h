#pragma once

#include <QString>

#include <vector>

namespace zeb::util {

struct ParameterStringAnalyzer
{
    /// Splits at commas outside square brackets and quotes; quotes are kept. Nothing for an empty text.
    static std::vector<QString> findParameters(const QString& text);
    /// Whether the text is one list: [a,b], with nothing around the brackets.
    static bool isList(const QString& text);
    /// The text that an argument stands for: a quoted one without its quotes, every other without the blanks around it.
    static QString unquote(const QString& argument);
};

/// Writes a text so that a command string gives it back exactly; plain names stay as they are.
/// Apply it to element names and paths before they go into a command string.
QString quoteArgument(const QString& text);
/// Writes a number so that a command string gives it back to the bit, with no more digits than that takes.
QString exactArgument(double number);

} // namespace zeb::util
