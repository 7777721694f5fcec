/*
 * A plain text editor with a line number column at its left, automatic indentation and coloured
 * marks. The column is a child widget without state of its own: it reads the visible blocks from
 * the editor when it paints, and the editor keeps a viewport margin free for it. Key presses are
 * handled partly before and partly after the base class, depending on whether the text must
 * already have changed. The marks are rebuilt together whenever the cursor, the error line or the
 * range changes.
 */
#include "module_diagram/gui/editor/codeedit.h"

#include <QPainter>
#include <QRegularExpression>
#include <QTextBlock>

#include <algorithm>

namespace zeb::diagram::report::gui {

namespace {

constexpr int NumberPadding = 3;
constexpr int MarkLightness = 160;

// The white space at the start of the line; a line of nothing else is returned whole.
QString getIndentation(const QString& line)
{
    return line.left(std::find_if(line.begin(), line.end(), [](QChar c) { return !c.isSpace(); }) - line.begin());
}

// Four leading spaces count as a tab, so "    <a>" becomes "\t<a>". Fewer than four stay as they
// are.
QString withLeadingTab(QString line)
{
    static const QRegularExpression spaces("^( {4})+");
    return line.replace(spaces, "\t");
}

QTextEdit::ExtraSelection markLine(QTextCursor cursor, const QColor& color)
{
    // Keeps the mark to the line of the cursor instead of the selected text. The cursor is a copy,
    // so the user's selection stays.
    cursor.clearSelection();
    QTextEdit::ExtraSelection mark{cursor, {}};
    mark.format.setBackground(color);
    mark.format.setProperty(QTextFormat::FullWidthSelection, true);
    return mark;
}

} // namespace

class LineNumberArea : public QWidget
{
public:
    explicit LineNumberArea(CodeEdit* editor)
        : QWidget(editor)
        , mp_Editor(editor)
    {
    }

    // Just the width matters; the editor sets the real geometry in resizeEvent().
    QSize sizeHint() const override { return {mp_Editor->lineNumberAreaWidth(), 0}; }

protected:
    void paintEvent(QPaintEvent* event) override
    {
        QPainter painter(this);
        painter.fillRect(event->rect(), Qt::lightGray);
        painter.setPen(Qt::black);
        painter.setFont(mp_Editor->font());
        QTextBlock block = mp_Editor->firstVisibleBlock();
        // The content offset turns the position in the document into one in the viewport, so the
        // numbers scroll with the text. From here on, the block heights are added up.
        int top = mp_Editor->blockBoundingGeometry(block).translated(mp_Editor->contentOffset()).top();
        for (; block.isValid() && top <= event->rect().bottom(); block = block.next()) {
            if (block.isVisible() && top >= event->rect().top()) {
                // Blocks count from 0, lines are shown from 1.
                painter.drawText(0, top, width() - NumberPadding, mp_Editor->fontMetrics().height(), Qt::AlignRight,
                                 QString::number(block.blockNumber() + 1));
            }
            top += int(mp_Editor->blockBoundingRect(block).height());
        }
    }

private:
    CodeEdit* mp_Editor;
};

CodeDocument::CodeDocument(QObject* parent)
    : QTextDocument(parent)
{
    // QPlainTextEdit works only with a document that has this kind of layout.
    setDocumentLayout(new QPlainTextDocumentLayout(this));
    QFont font = defaultFont();
    font.setFamily("Monospace");
    font.setPointSize(11);
    font.setFixedPitch(true);
    setDefaultFont(font);
}

CodeEdit::CodeEdit(QWidget* parent)
    : QPlainTextEdit(parent)
    , mp_LineNumberArea(new LineNumberArea(this))
{
    setDocument(new CodeDocument(this));
    // Or the document would get the font of the window that the editor is put into.
    setFont(document()->defaultFont());
    setLineWrapMode(NoWrap);
    // Four characters of the fixed pitch font, so that a tab is as wide as the four spaces that
    // withLeadingTab() takes for it.
    setTabStopDistance(fontMetrics().horizontalAdvance("EIOU"));
    connect(this, &CodeEdit::blockCountChanged, this, &CodeEdit::udpateLineNumberAreaWidth);
    connect(this, &CodeEdit::updateRequest, this, &CodeEdit::updateLineNumberArea);
    connect(this, &CodeEdit::cursorPositionChanged, this, &CodeEdit::highlightCurrentLine);
}

QString CodeEdit::getText() const
{
    // The raw text separates paragraphs and lines with Unicode characters of their own, which a
    // reader of the text would not take for line breaks.
    return document()->toRawText().replace(QChar::ParagraphSeparator, '\n').replace(QChar::LineSeparator, '\n');
}

void CodeEdit::setErrorLine(int line)
{
    m_ErrorLine = line;
    highlightCurrentLine();
}

void CodeEdit::setHighlightRange(int a, int b)
{
    // One negative position switches the range off: (9, 4) is kept as 4 to 9, (-1, 4) as no range.
    const bool isRange = a >= 0 && b >= 0;
    m_RangeEnd = isRange ? std::max(a, b) : -1;
    m_RangeStart = isRange ? std::min(a, b) : -1;
    highlightCurrentLine();
}

int CodeEdit::lineNumberAreaWidth() const
{
    // Grows with the number of digits: 99 lines need room for two, 100 lines for three, with the
    // padding on both sides.
    return 2 * NumberPadding + QString::number(blockCount()).size() * fontMetrics().horizontalAdvance('9');
}

// The argument is not needed, since the width is worked out from the current block count.
void CodeEdit::udpateLineNumberAreaWidth(int)
{
    setViewportMargins(lineNumberAreaWidth(), 0, 0, 0);
}

void CodeEdit::updateLineNumberArea(const QRect& rect, int dy)
{
    // When the text scrolls, the column's pixels move along; otherwise the same strip is painted
    // anew.
    if (dy != 0)
        mp_LineNumberArea->scroll(0, dy);
    else
        mp_LineNumberArea->update(0, rect.y(), mp_LineNumberArea->width(), rect.height());
    if (rect.contains(viewport()->rect()))
        udpateLineNumberAreaWidth(0);
}

void CodeEdit::resizeEvent(QResizeEvent* event)
{
    QPlainTextEdit::resizeEvent(event);
    mp_LineNumberArea->setGeometry(
        QRect(contentsRect().topLeft(), QSize(lineNumberAreaWidth(), contentsRect().height())));
}

// setExtraSelections() replaces the whole list, so each call must collect all marks again. A mark
// set elsewhere would be lost with the next move of the cursor.
void CodeEdit::highlightCurrentLine()
{
    QList<QTextEdit::ExtraSelection> marks;
    if (!isReadOnly())
        marks << markLine(textCursor(), QColor("#EEF6FF"));
    if (m_ErrorLine >= 0) {
        const QTextBlock block = document()->findBlockByNumber(std::min(m_ErrorLine, blockCount() - 1));
        marks << markLine(QTextCursor(block), QColor(Qt::red).lighter(MarkLightness));
    }
    // The count includes the closing paragraph separator, so the last valid position is one less:
    // for "abc" it is 4, and an end of 3 passes while 4 does not. A range that no longer fits is
    // not drawn.
    if (m_RangeStart >= 0 && m_RangeEnd < document()->characterCount()) {
        QTextEdit::ExtraSelection range{QTextCursor(document()), {}};
        range.cursor.setPosition(m_RangeEnd);
        range.cursor.setPosition(m_RangeStart, QTextCursor::KeepAnchor);
        range.format.setBackground(QColor(Qt::yellow).lighter(MarkLightness));
        marks << range;
    }
    setExtraSelections(marks);
}

void CodeEdit::keyPressEvent(QKeyEvent* event)
{
    const int key = event->key();
    // Must not reach the base class, which would replace the selected text with a tab.
    if ((key == Qt::Key_Tab || key == Qt::Key_Backtab) && textCursor().hasSelection()) {
        event->setAccepted(shiftSelectedLines(key == Qt::Key_Tab));
        return;
    }
    if (key == Qt::Key_Backtab) {
        unindentLine();
        event->accept();
        return;
    }
    // Read before the base class moves the cursor; skipIndentation() compares with it.
    const int oldColumn = textCursor().positionInBlock();
    QPlainTextEdit::keyPressEvent(event);
    if (key == Qt::Key_Return || key == Qt::Key_Enter)
        indentNewLine();
    else if (key == Qt::Key_Home)
        skipIndentation(oldColumn,
                        event->modifiers() & Qt::ShiftModifier ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor);
}

bool CodeEdit::shiftSelectedLines(bool inwards)
{
    // Widens the selection to whole lines, from the start of its first block to the end of its
    // last.
    QTextCursor cursor(document()->findBlock(textCursor().selectionStart()));
    const int start = cursor.position();
    cursor.setPosition(textCursor().selectionEnd(), QTextCursor::KeepAnchor);
    cursor.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);

    QStringList lines = cursor.selectedText().split(QChar::ParagraphSeparator);
    for (QString& line : lines) {
        // Returning here leaves the document as it was, since text is inserted only after the
        // loop. Empty lines do not stand in the way.
        if (!inwards && !line.isEmpty() && !line.front().isSpace())
            return false;
        // Inwards, "\t<a>" becomes "\t\t<a>"; outwards, it becomes "<a>". An empty line stays
        // empty outwards.
        line = inwards ? '\t' + withLeadingTab(line) : withLeadingTab(line).mid(1);
    }
    // Replaces the lines in one insertion, so that one undo brings them all back.
    cursor.insertText(lines.join(QChar::ParagraphSeparator));
    const int end = cursor.position();
    // Selects the shifted lines again, so that the next Tab or Backtab acts on them too.
    cursor.setPosition(start);
    cursor.setPosition(end, QTextCursor::KeepAnchor);
    setTextCursor(cursor);
    return true;
}

// Takes one leading character away: "\t\t<a>" becomes "\t<a>".
void CodeEdit::unindentLine()
{
    QTextCursor cursor(textCursor().block());
    const QString line = withLeadingTab(cursor.block().text());
    if (getIndentation(line).isEmpty())
        return;
    cursor.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
    cursor.insertText(line.mid(1));
}

void CodeEdit::indentNewLine()
{
    // Matches a tag at the very end of the line that has no slash in it: "<row>" does, "</row>"
    // and "<row/>" do not.
    static const QRegularExpression openingTag("<[^>/]+>$");
    // The line break is already in the text, so the line that was left is the previous block.
    // After "\t<row>", the new line gets two tabs.
    const QString above = textCursor().block().previous().text();
    insertPlainText(getIndentation(above) + (above.contains(openingTag) ? "\t" : ""));
}

// Home has put the cursor at column 0, and this moves it on to the first character after the
// indentation. If it was there before, it stays at 0, so repeated presses alternate: in "\t\t<a>",
// from column 4 to 2, then 0, then 2.
void CodeEdit::skipIndentation(int oldColumn, QTextCursor::MoveMode mode)
{
    QTextCursor cursor = textCursor();
    cursor.movePosition(QTextCursor::Right, mode, getIndentation(cursor.block().text()).size());
    if (cursor.positionInBlock() != oldColumn)
        setTextCursor(cursor);
}

} // namespace zeb::diagram::report::gui
