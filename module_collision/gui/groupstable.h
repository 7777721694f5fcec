#pragma once

#include "module_collision/gui/grouprows.h"

#include <QTableView>

namespace zeb::gui::collision {

/// The groups of one time step, one a row, with their names, flags and colours to be edited in place.
class GroupsTable : public QTableView
{
    Q_OBJECT
public:
    /// The additional ones follow.
    enum Column { ModelName, Name, Triangles, Inverted, RightAligned, Color, OwnColumns };

    explicit GroupsTable(const AdditionalColumns& columns);

    /// Groups that are still there stay selected.
    void setRows(std::vector<GroupRow> rows);
    /// From the top down.
    GroupRefs getSelectedGroups() const;
    /// Makes its row the current one and the only selected one, with a border; false when it has no row.
    bool selectGroup(const zeb::collision::CollisionGroup* group);

    double getArea() const;
    double getAreaOfSelected() const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

signals:
    /// By a click, by the keyboard or by selectGroup().
    void groupChosen(const zeb::gui::collision::GroupRef& group);
    void selectedGroupsChanged();
    /// The rows are out of date.
    void edited();

private:
    class Model;

    std::vector<int> getSelectedRows() const;
    void restoreSelection(const GroupRefs& selected, const GroupRef& current);
    void cellClicked(const QModelIndex& index);
    void cellDoubleClicked(const QModelIndex& index);
    void toggleFlag(const QModelIndex& index);

    Model* const mp_Model;
    /// Shows all columns as wide as they are at first.
    int m_FullWidth = 0;
};

} // namespace zeb::gui::collision
