/*
 * Shows the comment and predecessors of one group, which is held only as a reference and looked up
 * again on each refresh. showGroup switches the group and refresh reads it. When the lookup fails
 * or the step differs, the reference is dropped and the panel is emptied and its editor disabled.
 */
#include "module_collision/gui/grouppanel.h"

#include "module_collision/groups/groupedits.h"
#include "module_collision/gui/useredits.h"

#include <QLabel>
#include <QVBoxLayout>

using namespace zeb::collision;

namespace zeb::gui::collision {

namespace {

struct Details
{
    QString comment;
    GroupRefs predecessors;
    QStringList predecessorNames;
};

// Copies everything while the groups are locked for reading, so the widgets are filled later
// without the lock. Empty when the model or the group is gone.
std::optional<Details> readDetails(const GroupRef& ref)
{
    const CollisionGroupsPtr groups = ref.group ? findGroups(ref.model) : nullptr;
    if (!groups)
        return {};
    const std::shared_lock reading(groups->getLock());
    const CollisionGroup* const group = edits::find(*groups, ref.step, ref.group);
    if (!group)
        return {};
    Details details{group->getCollisionComment(), {}, {}};
    for (const CollisionGroup* predecessor : group->getPreCursors()) {
        // Predecessors are of the step before: those of a group in step 5 are looked for in step
        // 4.
        details.predecessors.push_back({ref.model, ref.step - 1, predecessor});
        details.predecessorNames << predecessor->getName();
    }
    return details;
}

} // namespace

GroupPanel::GroupPanel()
    : mp_Comment(new CommentEditor("groupComment", [this](const QString& comment) { commentGroup(m_Group, comment); }))
{
    mp_List->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(4, 4, 0, 0);
    layout->addWidget(new QLabel(tr("Comment for Group")));
    layout->addWidget(mp_Comment, 1);
    layout->addWidget(new QLabel(tr("Predecessor")));
    layout->addWidget(mp_List, 1);
    // The signal passes the reference by value, so it outlives a refill of m_Predecessors by a
    // receiver.
    connect(mp_List, &QListWidget::doubleClicked, this,
            [this](const QModelIndex& index) { emit predecessorChosen(m_Predecessors[index.row()]); });
}

void GroupPanel::showGroup(const GroupRef& group)
{
    // Another group starts with an empty editor, because refresh compares trimmed text and would
    // leave the last group's trailing space standing.
    if (!(std::exchange(m_Group, group) == group))
        mp_Comment->showComment({});
    refresh(group.step);
}

void GroupPanel::refresh(unsigned long step)
{
    const std::optional<Details> found = m_Group.step == step ? readDetails(m_Group) : std::nullopt;
    // Later input must not reach a group that is no longer shown.
    if (!found)
        m_Group = {};
    const Details details = found.value_or(Details());
    mp_Comment->setEnabled(found.has_value());
    // The space that was typed last is not stored, but has to stay in the editor.
    if (details.comment != mp_Comment->toPlainText().trimmed())
        mp_Comment->showComment(details.comment);
    m_Predecessors = details.predecessors;
    showPredecessors(details.predecessorNames);
}

void GroupPanel::showPredecessors(const QStringList& names)
{
    // With an equal number of names the items are kept and only renamed, which preserves the
    // current row.
    if (mp_List->count() != names.size()) {
        mp_List->clear();
        mp_List->addItems(names);
    }
    for (int row = 0; row < names.size(); ++row)
        mp_List->item(row)->setText(names[row]);
}

} // namespace zeb::gui::collision
