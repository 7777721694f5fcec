#pragma once

#include "module_collision/gui/grouprows.h"

#include <QMenu>

namespace zeb::gui::collision {

/// The context menu of the groups table: edits of groups, and the deletion and export of time steps.
class GroupsMenu : public QMenu
{
    Q_OBJECT
public:
    /// What the window showed when the menu opened. The entries work on that, whatever step arrives meanwhile.
    struct Subject
    {
        unsigned long step = 0;
        GroupRefs selected;
        /// Empty for all models.
        QString modelName;
    };

    explicit GroupsMenu(QWidget* parent);

    void open(const QPoint& globalPlace, Subject subject);

signals:
    /// The step is to be shown and announced.
    void stepChosen(unsigned long step);
    void groupsMerged();

private:
    using Condition = bool (*)(const Subject&);

    void add(const QString& text, const QString& icon, Condition isEnabled,
             const std::function<void(const Subject&)>& action);
    void addGroupEntries();
    void addStepEntries();
    void addExportEntries();
    void addFaceEntries();
    void announceIf(bool isEdited);
    void deleteTimestep(const Subject& subject);

    Subject m_Subject;
    std::vector<std::pair<QAction*, Condition>> m_Conditions;
};

} // namespace zeb::gui::collision
