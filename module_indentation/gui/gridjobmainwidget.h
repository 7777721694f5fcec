#pragma once

#include "module_indentation/gridjob.h"

namespace zeb::gui::indentation {

class GridJobWidget;

/// What a job's result window holds: the table, and a button that computes its areas anew.
class GridJobMainWidget : public QWidget
{
    Q_OBJECT
public:
    /// The job is not kept alive.
    explicit GridJobMainWidget(const zeb::indentation::JobPointer& job, QWidget* parent = nullptr);

    void updateResults();

private:
    const std::weak_ptr<zeb::indentation::GridJob> m_Job;
    GridJobWidget* const mp_Table;
};

} // namespace zeb::gui::indentation
