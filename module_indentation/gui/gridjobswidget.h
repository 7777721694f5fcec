#pragma once

#include "module_indentation/gridjob.h"
#include "module_scene/gui/refresher.h"

#include <QListWidget>

namespace zeb::gui::indentation {

/// The grid jobs of the project in their order. A double click shows the results of one; the context menu deletes,
/// repeats and refines it.
class GridJobsWidget : public QListWidget
{
    Q_OBJECT
public:
    GridJobsWidget();

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    class Row;

    void updateList();
    void showJob(const QListWidgetItem* item);
    void deleteJob(const std::weak_ptr<zeb::indentation::GridJob>& chosen);

    QMenu* const mp_Menu;
    Refresher m_Refresher;
};

} // namespace zeb::gui::indentation
