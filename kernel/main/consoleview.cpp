/*
 * Collects lines from any thread in a mutex-guarded queue and moves them into a read-only text
 * view on the application thread. append() fills the queue and keeps at most one showPending()
 * call posted; that call empties the queue in one go and gives the batch to the view. Lines
 * written before there is a view wait until its constructor fetches them. In batch mode lines go
 * straight to standard output.
 */
#include "kernel/main/consoleview.h"

#include "kernel/main/overseer.h"
#include "kernel/util/workerdelegate.h"

#include <QContextMenuEvent>
#include <QFontDatabase>
#include <QMenu>
#include <QScrollBar>

#include <cstdio>
#include <mutex>

namespace zeb::main {

namespace {

constexpr int KeptLines = 10000;

struct Pending
{
    std::mutex mutex;
    QStringList lines;
    bool posted = false;
};

Pending& pending()
{
    static Pending instance;
    return instance;
}

ConsoleView* g_View = nullptr;

} // namespace

ConsoleView::ConsoleView(QWidget* parent)
    : QPlainTextEdit(parent)
{
    setReadOnly(true);
    setUndoRedoEnabled(false);
    setMaximumBlockCount(KeptLines);
    setFrameShape(QFrame::NoFrame);
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    setPlaceholderText(tr("Messages, warnings and errors appear here."));
    g_View = this;
    showPending();
}

ConsoleView::~ConsoleView()
{
    g_View = nullptr;
}

void ConsoleView::append(const QString& line)
{
    if (Overseer::isBatchMode()) {
        std::puts(line.toLocal8Bit().constData());
        return;
    }
    Pending& waiting = pending();
    {
        const std::lock_guard<std::mutex> lock(waiting.mutex);
        waiting.lines.append(line);
        // A queue that nobody empties stays at 10000 lines, as many as the view keeps; the oldest
        // line goes first.
        if (waiting.lines.size() > KeptLines)
            waiting.lines.removeFirst();
        if (waiting.posted || !Overseer::getInstance())
            return;
        waiting.posted = true;
    }
    zeb::util::postToApplicationThread(&ConsoleView::showPending);
}

void ConsoleView::showPending()
{
    // Leaves posted set, so append() only queues until the constructor of the next view comes here
    // and clears it.
    if (!g_View)
        return;
    QStringList lines;
    {
        // Only the swap happens under the lock, so writers do not wait while the widget takes in
        // the text.
        const std::lock_guard<std::mutex> lock(pending().mutex);
        lines.swap(pending().lines);
        pending().posted = false;
    }
    if (!lines.isEmpty())
        g_View->showLines(lines);
}

void ConsoleView::showLines(const QStringList& lines)
{
    // Must be read before the text grows: a user who has scrolled up keeps their place, one at the
    // end follows.
    const bool atEnd = verticalScrollBar()->value() == verticalScrollBar()->maximum();
    appendPlainText(lines.join('\n'));
    if (atEnd)
        verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

void ConsoleView::contextMenuEvent(QContextMenuEvent* event)
{
    const std::unique_ptr<QMenu> menu(createStandardContextMenu());
    menu->addSeparator();
    menu->addAction(tr("Clear"), this, &QPlainTextEdit::clear);
    menu->exec(event->globalPos());
}

} // namespace zeb::main
