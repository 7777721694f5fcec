/*
 * Lists the grid jobs by name and lets the user show, delete, open or refine them. GRIDJOB_DONE
 * leads to updateList(), which matches the rows to the manager's list. Rows and menu entries hold
 * jobs weakly, so each action locks its job first and does nothing when that has gone.
 */
#include "module_indentation/gui/gridjobswidget.h"

#include "kernel/gui/confirm.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_indentation/commands/startindentation.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/gui/refineentry.h"
#include "module_indentation/indentationevents.h"
#include "module_scene/gui/updaterows.h"

#include <QContextMenuEvent>
#include <QMenu>

using zeb::indentation::GridJob;
using zeb::indentation::GridManager;
using zeb::indentation::JobPointer;
using zeb::main::Overseer;
using zeb::scene::_GlobalScene;

namespace zeb::gui::indentation {

namespace {

/// A job that the list does not keep alive: it may be stopped and gone before the list has caught up.
struct ShownJob
{
    std::weak_ptr<GridJob> job;

    // An expired row locks to null and so equals no living job.
    friend bool operator==(const JobPointer& job, const ShownJob& shown) { return job == shown.job.lock(); }
};

} // namespace

class GridJobsWidget::Row : public QListWidgetItem
{
public:
    explicit Row(const JobPointer& job)
        : QListWidgetItem(nullptr, UserType)
        , shown{job}
    {
    }

    QVariant data(int role) const override
    {
        // The name is read from the job at each call, so a row holds no copy that could grow old.
        // Once the job has gone, the base class answers, which was given no text.
        const JobPointer job = role == Qt::DisplayRole ? shown.job.lock() : nullptr;
        return job ? job->getName() : QListWidgetItem::data(role);
    }

    const ShownJob shown;
};

GridJobsWidget::GridJobsWidget()
    : mp_Menu(new QMenu(this))
    , m_Refresher([this] { updateList(); })
{
    connect(this, &QListWidget::itemActivated, this, &GridJobsWidget::showJob);
    m_Refresher.follow({events::GRIDJOB_DONE});
}

void GridJobsWidget::updateList()
{
    const GridManager::Jobs jobs = GridManager::getInstance()->getGridJobs();
    updateRows<Row>(*this, std::list<JobPointer>(jobs.begin(), jobs.end()),
                    [](const JobPointer& job) { return new Row(job); });
}

void GridJobsWidget::showJob(const QListWidgetItem* item)
{
    // The cast relies on updateList() filling this widget with Row items only.
    const JobPointer job = static_cast<const Row*>(item)->shown.job.lock();
    if (!job || _GlobalScene()->isTransformLocked())
        return;
    // Must come before showSceneGrid(), or it would take away the grid just shown. The scene is
    // left with the grid of this job alone.
    GridManager::getInstance()->removeSceneGrids();
    job->showResults();
    job->showSceneGrid();
}

void GridJobsWidget::deleteJob(const std::weak_ptr<GridJob>& chosen)
{
    if (!zeb::gui::confirm(this, tr("Delete job"), tr("Are you sure you want delete the selected job?")))
        return;
    // Locked only after the question, as the job may vanish while the dialog is open. A run may
    // also keep a job alive that has left the list, hence the second check.
    const JobPointer job = chosen.lock();
    GridManager& manager = *GridManager::getInstance();
    if (!job || !manager.hasGridJob(job))
        return;
    // Recorded before the deletion, because the job has a valid number only while it is listed.
    // With A, B, C, deleting B records "deletegridjob(1)".
    Overseer::getCommandProcessor()->getMacroRecorder()->add(QString("deletegridjob(%1)").arg(manager.getNumber(job)));
    manager.deleteGridJob(job);
}

void GridJobsWidget::contextMenuEvent(QContextMenuEvent* event)
{
    const auto* const row = static_cast<const Row*>(currentItem());
    const JobPointer job = row ? row->shown.job.lock() : nullptr;
    if (!job)
        return;
    // The list may change while the menu is open.
    const std::weak_ptr<GridJob> chosen = job;
    // The one menu is used again each time, so old entries would otherwise pile up.
    mp_Menu->clear();
    mp_Menu->addAction(tr("Delete"), this, [this, chosen] { deleteJob(chosen); });
    const auto open = [chosen] {
        if (const JobPointer job = chosen.lock())
            zeb::commands::indentation::StartIndentation::showSetupDialog(job);
    };
    mp_Menu->addAction(tr("Open"), this, open)->setEnabled(!_GlobalScene()->isTransformLocked());
    mp_Menu->addAction(prepareRefineEntry(job->getName()));
    // Returns at once, and the chosen entry runs later. That is why the entries capture their weak
    // pointer by value.
    mp_Menu->popup(event->globalPos());
}

} // namespace zeb::gui::indentation
