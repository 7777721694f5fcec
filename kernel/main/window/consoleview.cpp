/*
 * Collects output lines from any thread and shows them in a text view on the application thread.
 * append() puts a line into a shared buffer and posts at most one call, which takes the whole
 * buffer and inserts it in one edit; in batch mode lines go to standard output instead. Lines that
 * come before a view exists wait in the buffer for its constructor. While text is added, the
 * selection is kept, and the view follows the end only if it was there before.
 */
#include "kernel/main/window/consoleview.h"

#include "kernel/main/overseer.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/workerdelegate.h"

#include <QContextMenuEvent>
#include <QFontDatabase>
#include <QMenu>
#include <QScrollBar>

#include <algorithm>
#include <cstdio>
#include <mutex>

namespace zeb::main {

namespace {

constexpr int KeptLines = 10000;

ConsoleView* g_View = nullptr;

QTextCharFormat formatOf(ConsoleView::Kind kind)
{
    QTextCharFormat format;
    // A plain message gets no color of its own and so keeps that of the view.
    if (kind != ConsoleView::Message)
        format.setForeground(QColor(kind == ConsoleView::Error ? "#bf3030" : "#9a6200"));
    return format;
}

/// What was selected to be copied, up to the end of the text, does not grow with the next line.
class SelectionKeeper
{
public:
    explicit SelectionKeeper(QPlainTextEdit& view)
        : m_View(view)
        , m_Anchor(placeAt(view.textCursor().anchor()))
        , m_Position(placeAt(view.textCursor().position()))
    {
    }

    ~SelectionKeeper()
    {
        QTextCursor cursor = m_View.textCursor();
        // Nothing to restore if nothing was selected, if the selected lines have been dropped, or
        // if the selection did not move. Otherwise, with 10 to 50 selected at the end of the text,
        // an insertion at 50 carries the view's cursor along, while m_Position stays at 50.
        if (m_Anchor.position() == m_Position.position() ||
            (cursor.anchor() == m_Anchor.position() && cursor.position() == m_Position.position()))
            return;
        // Anchor first, then position, which keeps the direction in which the user selected.
        cursor.setPosition(m_Anchor.position());
        cursor.setPosition(m_Position.position(), QTextCursor::KeepAnchor);
        QScrollBar* const bar = m_View.verticalScrollBar();
        // setTextCursor() scrolls to the cursor, so the former place is put back afterwards.
        const int line = bar->value();
        m_View.setTextCursor(cursor);
        bar->setValue(line);
    }

private:
    /// Goes along when lines above it are dropped, and stays when text is added right there.
    QTextCursor placeAt(int position) const
    {
        QTextCursor place(m_View.document());
        place.setPosition(position);
        place.setKeepPositionOnInsert(true);
        return place;
    }

    QPlainTextEdit& m_View;
    QTextCursor m_Anchor;
    QTextCursor m_Position;
};

} // namespace

struct ConsoleView::Pending
{
    /// Never destroyed: threads may outlast the static objects.
    static Pending& instance()
    {
        static Pending& pending = *new Pending;
        return pending;
    }

    std::mutex mutex;
    std::deque<Line> lines;
    // True from posting a call until a view takes the lines, so that a burst of lines posts just
    // one.
    bool posted = false;
};

ConsoleView::ConsoleView(QWidget* parent)
    : QPlainTextEdit(parent)
{
    setReadOnly(true);
    setUndoRedoEnabled(false);
    setMaximumBlockCount(KeptLines);
    setFrameShape(QFrame::NoFrame);
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    // The rows of running commands take their room from here: what stands above the dock must not move.
    setMinimumHeight(fontMetrics().lineSpacing());
    setPlaceholderText(tr("Messages, warnings and errors appear here."));
    g_View = this;
    showPending();
}

ConsoleView::~ConsoleView()
{
    g_View = nullptr;
}

void ConsoleView::append(const QString& line, Kind kind)
{
    if (Activity::isInside(Activity::ForStranger, nullptr))
        return;
    if (Overseer::isBatchMode()) {
        std::puts(qPrintable(line));
        std::fflush(stdout);
        return;
    }
    Pending& waiting = Pending::instance();
    {
        const std::lock_guard<std::mutex> lock(waiting.mutex);
        waiting.lines.push_back({line, kind});
        if (waiting.lines.size() > KeptLines)
            waiting.lines.pop_front();
        if (waiting.posted || !Overseer::getInstance())
            return;
        waiting.posted = true;
    }
    // Must stay outside the lock: on the application thread this runs showPending() at once, which
    // takes the same mutex.
    zeb::util::postToApplicationThread(&ConsoleView::showPending);
}

void ConsoleView::showPending()
{
    // Leaves the lines and the posted flag as they are; the constructor of the next view calls
    // this again and takes both.
    if (!g_View)
        return;
    Pending& waiting = Pending::instance();
    std::deque<Line> lines;
    {
        const std::lock_guard<std::mutex> lock(waiting.mutex);
        // Swapped out so that other threads can append while the text is laid out.
        lines.swap(waiting.lines);
        waiting.posted = false;
    }
    if (!lines.empty())
        g_View->showLines(lines);
}

void ConsoleView::showLines(const std::deque<Line>& lines)
{
    // Made before the edit and destroyed last, so it restores the selection without undoing the
    // scrolling of followEndDuring().
    const SelectionKeeper keeper(*this);
    followEndDuring([&] {
        QTextCursor cursor(document());
        cursor.movePosition(QTextCursor::End);
        cursor.beginEditBlock();
        for (const Line& line : lines) {
            // Breaks come before lines, not after them, so the text does not end in an empty one.
            if (!cursor.atStart())
                cursor.insertBlock();
            cursor.insertText(line.text, formatOf(line.kind));
        }
        cursor.endEditBlock();
    });

    // Searches from the back: of an error, a warning and a message, in this order, the warning is
    // reported.
    const auto problem = std::find_if(lines.rbegin(), lines.rend(), [](const Line& l) { return l.kind != Message; });
    if (problem != lines.rend())
        emit problemShown(problem->text);
}

void ConsoleView::resizeEvent(QResizeEvent* event)
{
    followEndDuring([&] { QPlainTextEdit::resizeEvent(event); });
}

void ConsoleView::followEndDuring(const std::function<void()>& change)
{
    QScrollBar* const bar = verticalScrollBar();
    // Must be asked before the change, which can raise the maximum. A view whose text fits counts
    // as at its end.
    const bool wasAtEnd = bar->value() == bar->maximum();
    change();
    if (wasAtEnd)
        bar->setValue(bar->maximum());
}

void ConsoleView::contextMenuEvent(QContextMenuEvent* event)
{
    const std::unique_ptr<QMenu> menu(createStandardContextMenu());
    menu->addSeparator();
    menu->addAction(tr("Clear"), this, &QPlainTextEdit::clear);
    menu->exec(event->globalPos());
}

} // namespace zeb::main
