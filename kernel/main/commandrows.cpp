/*
 * Shows a row for each running command by polling. add(), replace() and remove() only edit a
 * shared list under its mutex, and touch no widget, so threads that run commands can call them. A
 * timer of the widget calls refresh(), which compares the list with the rows, removes and creates
 * what differs, and updates the rest. The timer stops when the list is empty, and add() wakes it
 * again.
 */
#include "kernel/main/commandrows.h"

#include "kernel/main/commandprogress.h"
#include "kernel/main/defaultcommandwidget.h"

#include <QTimer>
#include <QVBoxLayout>

#include <algorithm>
#include <mutex>

namespace zeb::main {

namespace {

// In milliseconds. A run that begins and ends between two refreshes never gets a row.
constexpr int RefreshInterval = 50;

struct Run
{
    // The key by which replace() and remove() find the entry; it stays the same when another
    // progress is shown.
    std::shared_ptr<CommandProgress> progress;
    std::shared_ptr<CommandProgress> shown;
};

struct Runs
{
    std::mutex mutex;
    std::vector<Run> list;
    /// The widget that shows them, and whether its timer runs.
    CommandRows* view = nullptr;
    bool isWatched = false;
};

/// Never destroyed: commands may end after the static objects.
Runs& runs()
{
    static Runs& instance = *new Runs;
    return instance;
}

std::vector<Run>::iterator findRun(const CommandProgress* progress)
{
    // The caller holds the mutex, and keeps it for as long as it uses the iterator.
    return std::find_if(runs().list.begin(), runs().list.end(),
                        [progress](const Run& run) { return run.progress.get() == progress; });
}

} // namespace

CommandRows::CommandRows(QWidget* parent)
    : QWidget(parent)
    , mp_Layout(new QVBoxLayout(this))
    , mp_Timer(new QTimer(this))
{
    mp_Layout->setContentsMargins(0, 0, 0, 0);
    mp_Layout->setSpacing(0);
    mp_Timer->setInterval(RefreshInterval);
    connect(mp_Timer, &QTimer::timeout, this, &CommandRows::refresh);

    const std::lock_guard lock(runs().mutex);
    runs().view = this;
    runs().isWatched = true;
    // Started without looking at the list: runs may have been added before the widget existed, and
    // the first refresh stops the timer if there are none.
    mp_Timer->start();
}

CommandRows::~CommandRows()
{
    const std::lock_guard lock(runs().mutex);
    // A newer widget may have taken over, and must stay registered.
    if (runs().view == this)
        runs().view = nullptr;
}

void CommandRows::add(const std::shared_ptr<CommandProgress>& run)
{
    const std::lock_guard lock(runs().mutex);
    runs().list.push_back({run, run});
    // Without a widget the flag is left alone, as the constructor starts the timer. Otherwise the
    // first add() sets it, and later ones see true and queue nothing.
    if (!runs().view || std::exchange(runs().isWatched, true))
        return;
    CommandRows* view = runs().view;
    // A timer has to be started in its own thread, hence the queued call. With the widget as its
    // context, the call is dropped if the widget is deleted first.
    QMetaObject::invokeMethod(
        view, [view] { view->mp_Timer->start(); }, Qt::QueuedConnection);
}

void CommandRows::replace(const CommandProgress* run, const std::shared_ptr<CommandProgress>& shown)
{
    const std::lock_guard lock(runs().mutex);
    const auto found = findRun(run);
    if (found != runs().list.end())
        found->shown = shown;
}

void CommandRows::remove(const CommandProgress* run)
{
    const std::lock_guard lock(runs().mutex);
    const auto found = findRun(run);
    if (found != runs().list.end())
        runs().list.erase(found);
}

void CommandRows::refresh()
{
    // The copies keep each progress alive after the lock is released, so the widgets can be
    // handled without holding it.
    std::vector<std::shared_ptr<CommandProgress>> wanted;
    {
        const std::lock_guard lock(runs().mutex);
        for (const Run& run : runs().list)
            // A command that runs inside itself has one row.
            if (std::find(wanted.begin(), wanted.end(), run.shown) == wanted.end())
                wanted.push_back(run.shown);
        // Flag and timer change under one lock. Otherwise an add() in between could see true,
        // queue no start, and leave its run without a row.
        runs().isWatched = !wanted.empty();
        if (wanted.empty())
            mp_Timer->stop();
    }

    const auto isOver = [&wanted](const Row& row) {
        return std::find(wanted.begin(), wanted.end(), row.progress) == wanted.end();
    };
    for (const Row& row : m_Rows) {
        if (!isOver(row))
            continue;
        row.widget->commandFinished();
        row.widget->hide();
        // Deleted later, from the event loop; the erase below drops the pointers before that.
        row.widget->deleteLater();
    }
    m_Rows.erase(std::remove_if(m_Rows.begin(), m_Rows.end(), isOver), m_Rows.end());

    for (const auto& progress : wanted) {
        const bool hasRow =
            std::any_of(m_Rows.begin(), m_Rows.end(), [&progress](const Row& row) { return row.progress == progress; });
        // May be null; such a run has no row and is asked again at the next refresh.
        DefaultCommandWidget* widget = hasRow ? nullptr : progress->createRow();
        if (!widget)
            continue;
        mp_Layout->addWidget(widget);
        m_Rows.push_back({progress, widget});
        widget->commandStarted();
    }
    // Includes the rows just created, so they do not stay blank until the next tick.
    for (const Row& row : m_Rows) {
        row.widget->updateText(row.progress->getText());
        row.widget->updateProcessed(row.progress->getPercent());
    }
}

} // namespace zeb::main
