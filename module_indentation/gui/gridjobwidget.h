#pragma once

#include "module_indentation/gridjob.h"
#include "module_scene/gui/refresher.h"

#include <QTreeView>

namespace zeb::gui::indentation {

/// The results of a job, the largest contact first. A double click puts one into the scene, and those that are ticked
/// can be refined. Neither job nor results are kept alive.
class GridJobWidget : public QTreeView
{
    Q_OBJECT
public:
    enum Column { Number, Area, Position, Direction, SelfAngle, Refine };

    explicit GridJobWidget(const zeb::indentation::JobPointer& job, QWidget* parent = nullptr);

    /// Lists the results that the job has now, none of them ticked.
    void updateResults();
    /// Shows all columns.
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

private:
    class Model;

    void viewResult(const QModelIndex& index);
    void refine();

    const std::weak_ptr<zeb::indentation::GridJob> m_Job;
    Model* const mp_Model;
    Refresher m_Refresher;
};

} // namespace zeb::gui::indentation
