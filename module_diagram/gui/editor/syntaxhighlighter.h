#pragma once

#include <QRegularExpression>
#include <QSyntaxHighlighter>

#include <vector>

namespace zeb::diagram::report::gui {

/// Colours the XML of a report. A line that ends inside a comment or the content of an element has the number of
/// that rule, from 1, as its state.
class SyntaxHighlighter : public QSyntaxHighlighter
{
public:
    explicit SyntaxHighlighter(QTextDocument* document);

protected:
    void highlightBlock(const QString& text) override;

private:
    struct PatternRule
    {
        QRegularExpression pattern;
        QTextCharFormat format;
    };

    struct MultiLineRule
    {
        QRegularExpression start;
        QString end;
        QTextCharFormat format;
        bool isInnerOnly;
    };

    /// Where the colour of a multi-line rule begins; state 0 for none.
    struct Opening
    {
        int state;
        int position;
    };

    Opening findOpening(const QString& text, int from) const;

    std::vector<PatternRule> m_PatternRules;
    std::vector<MultiLineRule> m_MultiLineRules;
};

} // namespace zeb::diagram::report::gui
