#pragma once

#include <QPlainTextEdit>

namespace zeb::diagram::report::gui {

/// Plain text in a font of fixed pitch.
class CodeDocument : public QTextDocument
{
public:
    explicit CodeDocument(QObject* parent);
};

/// Edits the XML of a report: line numbers, indentation, and marks for the current line, an error and a range.
class CodeEdit : public QPlainTextEdit
{
    Q_OBJECT
public:
    explicit CodeEdit(QWidget* parent = nullptr);

    /// Unlike toPlainText(), it keeps spaces that do not break.
    QString getText() const;
    /// From 0; -1 for none.
    void setErrorLine(int line);
    /// Positions in the text, in either order; a negative one for none.
    void setHighlightRange(int a, int b);
    int lineNumberAreaWidth() const;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private slots:
    void udpateLineNumberAreaWidth(int newBlockCount);
    void updateLineNumberArea(const QRect& rect, int dy);
    void highlightCurrentLine();

private:
    friend class LineNumberArea;

    /// False, and nothing changes, when a line has no indentation to lose.
    bool shiftSelectedLines(bool inwards);
    void unindentLine();
    void indentNewLine();
    void skipIndentation(int oldColumn, QTextCursor::MoveMode mode);

    QWidget* mp_LineNumberArea;
    int m_ErrorLine = -1;
    int m_RangeEnd = -1;
    int m_RangeStart = -1;
};

} // namespace zeb::diagram::report::gui
