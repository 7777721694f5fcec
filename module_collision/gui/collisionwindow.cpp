/*
 * Joins the table of groups, the control panel, the group panel and the context menu into one
 * scrollable window for one time step. Events, a new step, another choice of models and edits in
 * the table or menu lead to refresh, which refills the table when its content is out of date and
 * then brings the areas, controls and group panel up to date. A hidden window only remembers its
 * step and catches up when shown. The table therefore has to be filled before anything is read
 * from it or selected in it.
 */
#include "module_collision/gui/collisionwindow.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/command/undoredomanager.h"
#include "module_collision/collisionevents.h"
#include "module_collision/gui/controlpanel.h"
#include "module_collision/gui/grouppanel.h"
#include "module_collision/gui/groupsmenu.h"
#include "module_collision/gui/groupstable.h"
#include "module_collision/gui/modelchooser.h"
#include "module_history/historyevents.h"
#include "module_scene/tree/sceneevents.h"

#include <QGridLayout>
#include <QPushButton>

using namespace zeb::collision;

namespace zeb::gui::collision {

namespace {

/// Away from the nearer side of the workspace, and not beyond that.
void widen(QWidget& frame, int pixels)
{
    // The parent must exist. In a room 1000 wide, a frame at left 700 with width 250 has its
    // centre right of the middle, so widening by 200 keeps its right edge and moves the left one
    // to 500.
    const QRect room = frame.parentWidget()->rect();
    QRect place = frame.geometry();
    // The minimum width wins over the room, and negative pixels make the frame narrower.
    place.setWidth(std::max(frame.minimumWidth(), std::min(place.width() + pixels, room.width())));
    if (frame.geometry().center().x() > room.center().x())
        place.moveRight(frame.geometry().right());
    // A frame that is wider than the room starts at 0, so its left edge stays in reach.
    place.moveLeft(std::max(0, std::min(place.left(), room.width() - place.width())));
    frame.setGeometry(place);
}

} // namespace

// The table is built from m_Columns and not from the parameter, which has been moved from by then.
// This relies on m_Columns being declared before mp_Table, and mp_Table before mp_Menu.
CollisionWindow::CollisionWindow(AdditionalColumns columns)
    : m_Columns(std::move(columns))
    , mp_Models(new ModelChooser)
    , mp_More(new QPushButton("more"))
    , mp_Table(new GroupsTable(m_Columns))
    , mp_Menu(new GroupsMenu(mp_Table))
    , mp_Controls(new ControlPanel)
    , mp_Group(new GroupPanel)
{
    layOut();
    connectParts();
    // Every edit of a group asks for a redraw.
    m_Refresher.follow({events::SCENE_REDRAW, events::SETTINGS_CHANGED, events::SCENE_MEASURING_CHANGED,
                        events::COLLISION_APPEARANCE_CHANGED, events::COLLISIONGROUPS_CHANGED,
                        events::COLLISIONGROUPS_DATA_CHANGED});
    // The models may have left the step, or be back.
    m_Refresher.follow({events::SCENE_ELEMENT_TRANSFORM_FINISHED, events::SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH,
                        events::UNDO_OR_REDO_DONE, events::SAVEPOINT_RESTORED});
}

void CollisionWindow::layOut()
{
    // Long names of models do not make the window wider.
    mp_Models->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    auto* const content = new QWidget;
    auto* const grid = new QGridLayout(content);
    grid->setContentsMargins(8, 8, 8, 8);
    grid->addWidget(new QLabel(tr("View Collisiongroups:")), 0, 0);
    grid->addWidget(mp_Models, 0, 1);
    grid->addWidget(mp_More, 0, 2);
    grid->addWidget(mp_Table, 1, 0, 1, 3);
    grid->addWidget(mp_Controls, 2, 0, 1, 3);
    grid->addWidget(mp_Group, 0, 3, 3, 1);
    grid->setRowStretch(1, 1);
    grid->setColumnStretch(1, 1);
    mp_Group->hide();

    // The layout has to be in place before this call, which also hands the content to the scroll
    // area.
    setWidget(content);
    setWidgetResizable(true);
    setFrameShape(QFrame::NoFrame);
    setFocusProxy(mp_Table);
}

void CollisionWindow::connectParts()
{
    connect(mp_Models, qOverload<int>(&QComboBox::currentIndexChanged), this, &CollisionWindow::modelsChosen);
    connect(mp_More, &QPushButton::clicked, this, &CollisionWindow::toggleGroupPanel);
    connect(mp_Table, &GroupsTable::groupChosen, mp_Group, &GroupPanel::showGroup);
    connect(mp_Table, &GroupsTable::selectedGroupsChanged, this, &CollisionWindow::showAreas);
    connect(mp_Table, &GroupsTable::edited, this, &CollisionWindow::refresh);
    // Refreshing first lets the menu get a selection that matches the present groups. The place is
    // relative to the viewport, not to the table with its headers.
    connect(mp_Table, &QWidget::customContextMenuRequested, this, [this](const QPoint& place) {
        refresh();
        mp_Menu->open(mp_Table->viewport()->mapToGlobal(place),
                      {m_Step, mp_Table->getSelectedGroups(), mp_Models->getChosenName()});
    });
    connect(mp_Menu, &GroupsMenu::groupsMerged, this, &CollisionWindow::refresh);
    connect(mp_Menu, &GroupsMenu::stepChosen, this, &CollisionWindow::stepChosen);
    connect(mp_Controls, &ControlPanel::stepChosen, this, &CollisionWindow::stepChosen);
    // The step goes out first, because selectGroup looks for the row among the groups of m_Step.
    connect(mp_Group, &GroupPanel::predecessorChosen, this, [this](const GroupRef& predecessor) {
        emit stepChosen(predecessor.step);
        selectGroup(predecessor.group);
    });
}

void CollisionWindow::showStep(unsigned long step)
{
    m_Step = step;
    refresh();
}

// Fills the table itself instead of calling refresh, so that a group can be selected while the
// window is hidden.
bool CollisionWindow::selectGroup(const CollisionGroup* group)
{
    fillTable();
    if (mp_Table->selectGroup(group))
        return true;
    // The table may list another model only. The first choice is all of them.
    if (mp_Models->currentIndex() <= 0)
        return false;
    // This runs modelsChosen through the signal, but its refresh does nothing in a hidden window,
    // hence the explicit fill afterwards. In a visible one that fill finds nothing to do.
    mp_Models->setCurrentIndex(0);
    fillTable();
    return mp_Table->selectGroup(group);
}

void CollisionWindow::invalidate()
{
    // Set before the request, so that the refresh it brings about finds the flag.
    m_IsInvalid = true;
    m_Refresher.request();
}

QSize CollisionWindow::sizeHint() const
{
    return widget()->sizeHint();
}

void CollisionWindow::showEvent(QShowEvent* event)
{
    QScrollArea::showEvent(event);
    // The selection is read after the refill, so the borders go to groups that are still listed.
    refresh();
    highlightOnly(mp_Table->getSelectedGroups());
}

/// The borders of chosen groups in the view belong to the rows that show them as chosen.
void CollisionWindow::hideEvent(QHideEvent* event)
{
    QScrollArea::hideEvent(event);
    clearHighlights(m_Step);
    // clearHighlights does not ask for a redraw itself, unlike highlightOnly.
    zeb::scene::_GlobalScene()->triggerUpdate();
}

void CollisionWindow::refresh()
{
    if (!isVisible())
        return;
    fillTable();
    showAreas();
    mp_Controls->showStep(m_Step);
    mp_Group->refresh(m_Step);
}

// Makes the rows anew only when the step, the chosen models or a revision differ from those of the
// last fill. With model 7 listed at revision 3, a second call returns early, while revision 4
// leads to new rows.
void CollisionWindow::fillTable()
{
    // Reading and clearing are one operation, so an invalidate that arrives during the fill is
    // kept for the next one. The emptied m_ListedStep equals no step, not even 0.
    if (m_IsInvalid.exchange(false)) {
        mp_Models->fill();
        m_ListedStep.reset();
    }
    const ModelGroups models = mp_Models->getChosenModels();
    // Noted before the rows are collected: an edit in between leaves an older revision here, which
    // costs one more fill but loses no change.
    Revisions revisions;
    for (const CollisionGroupsPtr& groups : models)
        revisions.emplace_back(groups->getSceneElement()->getSerialNumber(), groups->getRevision());
    if (m_Step == m_ListedStep && revisions == m_ListedRevisions)
        return;
    m_ListedStep = m_Step;
    m_ListedRevisions = std::move(revisions);
    mp_Table->setRows(collectRows(models, m_Step, m_Columns));
}

void CollisionWindow::showAreas()
{
    mp_Controls->showAreas(mp_Table->getArea(), mp_Table->getAreaOfSelected());
}

void CollisionWindow::modelsChosen()
{
    // Selection, group panel and borders belong to the previous choice of models and are dropped
    // before the new rows come.
    mp_Table->clearSelection();
    mp_Group->showGroup({});
    clearHighlights(m_Step);
    zeb::scene::_GlobalScene()->triggerUpdate();
    refresh();
}

void CollisionWindow::toggleGroupPanel()
{
    // isHidden tells the panel's own state, even while the whole window is closed.
    mp_Group->setHidden(!mp_Group->isHidden());
    mp_More->setText(mp_Group->isHidden() ? "more" : "less");
    // The frame grows by what the panel needs: a panel of 200 with a spacing of 6 gives 206, and
    // the same amount is taken back on closing.
    const int room = mp_Group->sizeHint().width() + static_cast<QGridLayout*>(widget()->layout())->horizontalSpacing();
    widen(*parentWidget(), mp_Group->isHidden() ? -room : room);
}

} // namespace zeb::gui::collision
