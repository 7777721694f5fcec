/*
 * Shows a row for each running command without making the commands wait for the window. Threads
 * enter, redirect and remove their runs in a shared list under a mutex; a timer in the widget
 * copies that list, matches the rows to it and reads the progress from the copies. The timer stops
 * when the list is empty, and the next add() starts it again.
 */
#include "kernel/main/window/commandrows.h"

#include "kernel/gui/scrollarea.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/window/defaultcommandwidget.h"

#include <QTimer>
#include <QVBoxLayout>

#include <algorithm>
#include <mutex>

namespace zeb::main {

namespace {

constexpr int RefreshInterval = 50;
constexpr int ComfortableWidth = 560;
/// More than these scroll.
constexpr std::size_t RowsInSight = 3;

} // namespace

struct CommandRows::Runs
{
    /// Never destroyed: commands may end after the static objects.
    static Runs& instance()
    {
        static Runs& runs = *new Runs;
        return runs;
    }

    // Call it with the mutex held. It looks for the run's own progress, so a run is still found
    // after replace() has changed what it shows.
    std::vector<Run>::iterator find(const CommandProgress* own)
    {
        return std::find_if(list.begin(), list.end(), [own](const Run& run) { return run.own.get() == own; });
    }

    std::mutex mutex;
    std::vector<Run> list;
    /// The widget that shows them, and whether its timer runs.
    CommandRows* view = nullptr;
    bool isWatched = false;
};

CommandRows::CommandRows(QWidget* parent)
    : QScrollArea(parent)
    , mp_Layout(zeb::gui::layOutContents(*this))
    , mp_Timer(new QTimer(this))
{
    mp_Layout->setContentsMargins(0, 0, 0, 0);
    mp_Layout->setSpacing(0);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Without rows the height is 0, so the empty widget takes no room.
    fitHeight();
    mp_Timer->setInterval(RefreshInterval);
    connect(mp_Timer, &QTimer::timeout, this, &CommandRows::refresh);

    Runs& runs = Runs::instance();
    const std::lock_guard lock(runs.mutex);
    runs.view = this;
    // Commands may have begun before the widget existed. The first refresh finds them, or stops
    // the timer if there are none.
    runs.isWatched = true;
    mp_Timer->start();
}

CommandRows::~CommandRows()
{
    Runs& runs = Runs::instance();
    const std::lock_guard lock(runs.mutex);
    // A newer widget may have registered itself already and must stay registered.
    if (runs.view == this)
        runs.view = nullptr;
}

QSize CommandRows::sizeHint() const
{
    return {m_Rows.empty() ? 0 : ComfortableWidth, height()};
}

void CommandRows::add(const std::shared_ptr<CommandProgress>& run)
{
    Runs& runs = Runs::instance();
    const std::lock_guard lock(runs.mutex);
    runs.list.push_back({run, run});
    // Just the first run after a rest posts the start. It is queued because a timer can be started
    // only from its own thread, and add() may be on another.
    if (runs.view && !std::exchange(runs.isWatched, true))
        QMetaObject::invokeMethod(runs.view->mp_Timer, "start", Qt::QueuedConnection);
}

void CommandRows::replace(const CommandProgress* run, const std::shared_ptr<CommandProgress>& shown)
{
    Runs& runs = Runs::instance();
    const std::lock_guard lock(runs.mutex);
    const auto found = runs.find(run);
    if (found != runs.list.end())
        found->shown = shown;
}

void CommandRows::remove(const CommandProgress* run)
{
    Runs& runs = Runs::instance();
    const std::lock_guard lock(runs.mutex);
    const auto found = runs.find(run);
    if (found != runs.list.end())
        runs.list.erase(found);
}

/// A command that runs inside itself is there once. With no run left, the timer rests until the next.
std::vector<CommandRows::Run> CommandRows::takeSnapshot()
{
    Runs& runs = Runs::instance();
    const std::lock_guard lock(runs.mutex);
    std::vector<Run> snapshot;
    // If two runs show the same command, the earlier entry alone gets a row.
    for (const Run& run : runs.list)
        if (std::none_of(snapshot.begin(), snapshot.end(), [&](const Run& other) { return other.shown == run.shown; }))
            snapshot.push_back(run);
    // The flag and the stop change under one lock. An add() that follows sees false, and its
    // queued start arrives after the stop.
    runs.isWatched = !snapshot.empty();
    if (snapshot.empty())
        mp_Timer->stop();
    return snapshot;
}

void CommandRows::refresh()
{
    // The copies share ownership, so the progress objects outlive a remove() from another thread
    // while the rows read them without the lock.
    const std::vector<Run> runs = takeSnapshot();
    removeRowsBut(runs);
    for (const Run& run : runs)
        if (std::none_of(m_Rows.begin(), m_Rows.end(), [&run](const Row& row) { return row.run == run; }))
            addRow(run);
    for (const Row& row : m_Rows) {
        row.widget->updateText(row.run.shown->getText());
        row.widget->updateProcessed(row.run.shown->getPercent());
    }
    fitHeight();
}

void CommandRows::removeRowsBut(const std::vector<Run>& runs)
{
    for (auto row = m_Rows.begin(); row != m_Rows.end();) {
        // Compares both parts of a run. After replace() the pair differs, so the old row goes and
        // refresh() makes a new one for the command now shown.
        if (std::find(runs.begin(), runs.end(), row->run) != runs.end()) {
            ++row;
            continue;
        }
        row->widget->commandFinished();
        // deleteLater() frees the widget only when the event loop gets to it; hidden, it takes no
        // room until then.
        row->widget->hide();
        row->widget->deleteLater();
        row = m_Rows.erase(row);
    }
}

/// Runs at work stand above those that wait for their turn, which have not taken over a command yet.
void CommandRows::addRow(const Run& run)
{
    DefaultCommandWidget* const widget = run.shown->createRow();
    // No entry is made, so the next refresh asks for a row again.
    if (!widget)
        return;
    mp_Layout->insertWidget(run.own == run.shown ? -1 : 0, widget);
    m_Rows.push_back({run, widget});
    widget->commandStarted();
}

void CommandRows::fitHeight()
{
    int height = 0;
    // With 5 rows of 30 pixels the height is 90 and the scroll bar is on; with 2 rows it is 60 and
    // the bar is off.
    for (std::size_t i = 0; i < std::min(m_Rows.size(), RowsInSight); ++i)
        height += m_Rows[i].widget->sizeHint().height();
    setFixedHeight(height);
    setVerticalScrollBarPolicy(m_Rows.size() > RowsInSight ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
}

} // namespace zeb::main
