#pragma once

#include "module_collision/gui/commenteditor.h"
#include "module_collision/gui/grouprows.h"

#include <QListWidget>

namespace zeb::gui::collision {

/// The comment and the predecessors of one group.
class GroupPanel : public QWidget
{
    Q_OBJECT
public:
    GroupPanel();

    void showGroup(const GroupRef& group);
    /// Reads its group again, and lets go of it when it has died or is not of this step.
    void refresh(unsigned long step);

    QSize sizeHint() const override { return minimumSizeHint(); }

signals:
    void predecessorChosen(zeb::gui::collision::GroupRef predecessor);

private:
    void showPredecessors(const QStringList& names);

    GroupRef m_Group;
    /// One for each row of the list.
    GroupRefs m_Predecessors;
    CommentEditor* const mp_Comment;
    QListWidget* const mp_List = new QListWidget;
};

} // namespace zeb::gui::collision
