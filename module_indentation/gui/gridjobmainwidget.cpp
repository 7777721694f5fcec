#include "module_indentation/gui/gridjobmainwidget.h"

#include "module_indentation/gui/gridjobwidget.h"

#include <QPushButton>
#include <QVBoxLayout>

namespace zeb::gui::indentation {

GridJobMainWidget::GridJobMainWidget(const zeb::indentation::JobPointer& job, QWidget* parent)
    : QWidget(parent)
{
    auto* const table = new GridJobWidget(job);
    auto* const update = new QPushButton(tr("update"));
    connect(update, &QPushButton::released, this, [table, shown = std::weak_ptr(job)] {
        if (const auto job = shown.lock())
            job->reCalculateArea();
        table->updateResults();
    });
    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(table);
    layout->addWidget(update);
}

} // namespace zeb::gui::indentation
