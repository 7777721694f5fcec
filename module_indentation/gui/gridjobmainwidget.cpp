/*
 * Puts a job's result table above a button that computes the areas anew. The button goes through
 * updateResults(), which changes the job first and then lets the table follow, and records the
 * step for macros.
 */
#include "module_indentation/gui/gridjobmainwidget.h"

#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/gui/gridjobwidget.h"

#include <QPushButton>
#include <QVBoxLayout>

namespace zeb::gui::indentation {

GridJobMainWidget::GridJobMainWidget(const zeb::indentation::JobPointer& job, QWidget* parent)
    : QWidget(parent)
    , m_Job(job)
    , mp_Table(new GridJobWidget(job))
{
    auto* const update = new QPushButton(tr("update"));
    connect(update, &QPushButton::released, this, [this] {
        // Only the button records a macro line; a direct call of updateResults() leaves none. The
        // newest job is written as "updategridjob(0)".
        updateResults();
        // Its results may have another order now, by which a macro calls them.
        if (const auto job = m_Job.lock())
            zeb::main::Overseer::getCommandProcessor()->getMacroRecorder()->add(
                QString("updategridjob(%1)").arg(zeb::indentation::GridManager::getInstance()->getNumber(job)));
    });
    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(mp_Table);
    layout->addWidget(update);
}

void GridJobMainWidget::updateResults()
{
    if (const auto job = m_Job.lock())
        job->reCalculateArea();
    // Runs even when the job has gone, in which case no areas are computed.
    mp_Table->updateResults();
}

} // namespace zeb::gui::indentation
