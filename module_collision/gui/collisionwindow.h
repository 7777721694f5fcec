#pragma once

#include "module_collision/gui/grouprows.h"
#include "module_scene/gui/refresher.h"

#include <QScrollArea>

#include <optional>

class QPushButton;

namespace zeb::gui::collision {

class ControlPanel;
class GroupPanel;
class GroupsMenu;
class GroupsTable;
class ModelChooser;

/// The widgets of the collision window. They show the step that they are given and follow every change of its groups;
/// while they are closed they do nothing.
class CollisionWindow : public QScrollArea
{
    Q_OBJECT
public:
    explicit CollisionWindow(AdditionalColumns columns);

    void showStep(unsigned long step);
    /// False when no row shows it.
    bool selectGroup(const zeb::collision::CollisionGroup* group);
    /// Has the list of models and all rows made anew; from any thread, without waiting.
    void invalidate();

    QSize sizeHint() const override;

signals:
    /// The user wants to see this step, or has changed its groups.
    void stepChosen(unsigned long step);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    /// Serial numbers of models, with the revisions of their groups.
    using Revisions = std::vector<std::pair<std::uint64_t, std::uint64_t>>;

    void layOut();
    void connectParts();
    void refresh();
    void fillTable();
    void showAreas();
    void modelsChosen();
    void toggleGroupPanel();

    const AdditionalColumns m_Columns;
    ModelChooser* const mp_Models;
    QPushButton* const mp_More;
    GroupsTable* const mp_Table;
    GroupsMenu* const mp_Menu;
    ControlPanel* const mp_Controls;
    GroupPanel* const mp_Group;

    unsigned long m_Step = 0;
    /// What the rows were made from; no step when they are to be made anew in any case.
    std::optional<unsigned long> m_ListedStep;
    Revisions m_ListedRevisions;
    std::atomic<bool> m_IsInvalid{true};
    Refresher m_Refresher{[this] { refresh(); }};
};

} // namespace zeb::gui::collision
