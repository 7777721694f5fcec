/*
 * Colours one line at a time in two passes: words and tags by pattern first, then comments and the
 * content of elements over them. What is still open at the end of a line is kept as the state of
 * that line, and the next line goes on from it. The states are positions in the list of multi-line
 * rules, so the constructor must fill that list before the first pass.
 */
#include "module_diagram/gui/editor/syntaxhighlighter.h"

namespace zeb::diagram::report::gui {

namespace {

QRegularExpression expression(const QString& pattern)
{
    // With Unicode properties \w and \b also treat letters such as "ö" as parts of a word.
    return QRegularExpression(pattern, QRegularExpression::UseUnicodePropertiesOption);
}

QTextCharFormat plain(Qt::GlobalColor color)
{
    QTextCharFormat format;
    format.setForeground(color);
    return format;
}

QTextCharFormat bold(Qt::GlobalColor color)
{
    QTextCharFormat format = plain(color);
    format.setFontWeight(QFont::Bold);
    return format;
}

} // namespace

SyntaxHighlighter::SyntaxHighlighter(QTextDocument* document)
    : QSyntaxHighlighter(document)
{
    // Rules apply in this order and a later one overwrites: in name="page" the word page is first
    // bold black, then red as part of the quoted value.
    m_PatternRules = {
        {expression(R"(\b(?:form|page|group|text|img|svg|diagram|svgdiagram|script|rect|line|triangle|ellipse|)"
                    R"(defaults)\b)"),
         bold(Qt::black)},
        {expression(R"(\b(?:id|x|y|x1|y1|x2|y2|x3|y3|arrowsize|lineendp1|lineendp2|linewidth|color|style|width|)"
                    R"(height|pagewidth|pageheight|src|border-top|border-bottom|border-right|border-left|)"
                    R"(border-style|border-color|execute|bgcolor|visible|fillcolor|name|margin)\b)"),
         plain(Qt::darkGreen)},
        {expression(R"("[\w.:; -']+")"), plain(Qt::red)},
        {expression(R"((?:<!\[CDATA\[|\]\]>))"), plain(Qt::darkCyan)},
        {expression(R"(<\?xml.*\?>)"), plain(Qt::gray)}};

    m_MultiLineRules = {{expression("<!--"), "-->", plain(Qt::gray), false},
                        {expression("<text[^</]*>"), "</text>", bold(Qt::darkBlue), true},
                        {expression("<script[^<]*>"), "</script>", plain(Qt::darkMagenta), true}};
    // The order matters to findOpening: "svgdiagram" has to come after "svg".
    for (const QString tag : {"img", "svg", "diagram", "svgdiagram"})
        m_MultiLineRules.push_back({expression('<' + tag + "[^<]*>"), "</" + tag + '>', plain(Qt::lightGray), true});

    // Left to the event loop, the first pass would be signalled as a change of the text.
    rehighlight();
}

void SyntaxHighlighter::highlightBlock(const QString& text)
{
    for (const PatternRule& rule : m_PatternRules) {
        for (auto matches = rule.pattern.globalMatch(text); matches.hasNext();) {
            const QRegularExpressionMatch match = matches.next();
            setFormat(match.capturedStart(), match.capturedLength(), rule.format);
        }
    }

    // The first line has -1 as its previous state, so it starts with a search. A line that
    // continues a rule has its colour from position 0.
    Opening open = previousBlockState() > 0 ? Opening{previousBlockState(), 0} : findOpening(text, 0);
    while (open.state > 0) {
        const MultiLineRule& rule = m_MultiLineRules[open.state - 1];
        const int end = text.indexOf(rule.end, open.position);
        if (end < 0) {
            // Breaking here keeps the state of the open rule, which is stored below for the next
            // line.
            setFormat(open.position, text.size() - open.position, rule.format);
            break;
        }
        const int behind = end + rule.end.size();
        // In "<text>Hi</text>" the opening is at 6 and the end at 8, so two characters are
        // coloured and the search goes on from 15.
        setFormat(open.position, (rule.isInnerOnly ? end : behind) - open.position, rule.format);
        open = findOpening(text, behind);
    }
    // A state that differs from the former one makes Qt highlight the next line again as well.
    setCurrentBlockState(open.state);
}

/// A later rule wins up to the end of an earlier one's tag: "<svgdiagram" also starts like "<svg".
SyntaxHighlighter::Opening SyntaxHighlighter::findOpening(const QString& text, int from) const
{
    Opening first{0, text.size()};
    int state = 0;
    for (const MultiLineRule& rule : m_MultiLineRules) {
        ++state;
        const QRegularExpressionMatch match = rule.start.match(text, from);
        // For "<svgdiagram>" the rule of "<svg" sets the position to 12, behind the tag. The later
        // rule starts at 0, which is not beyond 12, and replaces it.
        if (match.hasMatch() && match.capturedStart() <= first.position)
            first = {state, rule.isInnerOnly ? match.capturedEnd() : match.capturedStart()};
    }
    return first;
}

} // namespace zeb::diagram::report::gui
