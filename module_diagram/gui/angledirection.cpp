/*
 * Fills a tree with a row of name, dip and dip direction per surface. The event handlers do not
 * write rows: they record what changed in m_IsLocked and m_NewPlanes and ask m_Refresher, which
 * runs refresh(). That finds the reference plane, collects the rows as texts and puts them into
 * the tree. While the widget is hidden nothing is collected, and showEvent() catches up.
 */
#include "module_diagram/gui/angledirection.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/listen.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_diagram/models/groupsource.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/util/angles.h"
#include "module_fittingtools/scenefittingplane.h"
#include "module_project/projectevents.h"
#include "module_scene/tree/sceneevents.h"

#include <QHBoxLayout>
#include <QTreeWidget>

using namespace zeb::collision;
using namespace zeb::events;
using zeb::main::Event;
using zeb::main::listen;
using zeb::scene::SceneElement;
using zeb::scene::diagram::SceneReferencePlane;
using zeb::scene::fittingtools::SceneFittingPlane;
using zeb::util::diagram::Angles;

namespace zeb::gui::diagram {

namespace {

constexpr int NameWidth = 200;

// The model arguments are handed on to getAnglesFor(): a group comes with its model and step, a
// fitting plane with neither. The texts stand in the order of the tree's columns.
template <class Surface, class... Model>
QStringList createRow(const Angles& angles, const Surface* surface, Model... model)
{
    QString dip, dipDirection;
    angles.getAnglesFor(&dip, &dipDirection, surface, model...);
    return {surface->getName(), dip, dipDirection};
}

QList<QStringList> collectGroupRows(const Angles& angles)
{
    const Handler& handler = *Handler::getInstance();
    const CollisionGroupsMap models = handler.getCollisionGroups();
    const unsigned long t = handler.getCurrentCollisionTimeT();
    // Held until the rows are complete, because the groups are read through plain pointers. Only
    // texts leave the function.
    const std::shared_lock nothingIsDeleted(handler.getGuiDeleteLock());
    QList<QStringList> rows;
    for (const auto& [model, groups] : models) {
        // With several models a group "g1" is listed as "A: g1", with a single one just as "g1".
        const QString owner = models.size() > 1 ? model->getName() + ": " : QString();
        const zeb::diagram::model::LockedStep step(groups, t);
        for (const CollisionGroup* group : step.getGroups()) {
            rows << createRow(angles, group, model, t);
            rows.back().front().prepend(owner);
        }
    }
    return rows;
}

} // namespace

AngleDirection::AngleDirection()
    : mp_Tree(new QTreeWidget)
{
    mp_Tree->setRootIsDecorated(false);
    mp_Tree->setUniformRowHeights(true);
    mp_Tree->setHeaderLabels({"Name", "DIP", "DIP-Direction"});
    mp_Tree->headerItem()->setToolTip(1, Angles::explainDip());
    mp_Tree->headerItem()->setToolTip(2, Angles::explainDipDirection());
    mp_Tree->setColumnWidth(0, NameWidth);
    (new QHBoxLayout(this))->addWidget(mp_Tree);

    // A change of groups comes with a redraw.
    m_Refresher.follow({SCENE_REDRAW, SETTINGS_CHANGED, COLLISIONGROUP_RENAMED, COLLISIONGROUP_DELETED,
                        COLLISIONGROUP_NORMAL_CHANGED, COLLISIONGROUPS_CHANGED, TIMESTEP_DELETED,
                        ALLTIMESTEPS_DELETED});
    listen(this, SCENE_ELEMENT_ADDED, &AngleDirection::elementAdded);
    listen(this, SCENE_ELEMENT_REMOVED, &AngleDirection::elementRemoved);
    listen(this, COLLISION_TIMET_CHANGED, &AngleDirection::rebuild);
    for (const unsigned long event : {LOCK_COLLISIONTOOLS, PROJECT_OPENED})
        listen(this, event, &AngleDirection::lockPanel);
    // A load that fails ends with PROJECT_NEW.
    for (const unsigned long event : {UNLOCK_COLLISIONTOOLS, PROJECT_LOADED, PROJECT_NEW})
        listen(this, event, &AngleDirection::unlockPanel);
}

AngleDirection::~AngleDirection()
{
    // The listeners were registered for this object, and an event that came later would call into
    // a deleted one.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void AngleDirection::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    // Changes that came while the widget was hidden were skipped by refresh(). Qt already counts
    // the widget as visible here.
    refresh();
}

void AngleDirection::refresh()
{
    if (!isVisible())
        return;
    setDisabled(m_IsLocked);
    const auto plane = SceneReferencePlane::find();
    // Without a reference plane, or while disabled, the list gets no rows, which empties the tree.
    showRows(plane && isEnabled() ? collectRows(*plane) : Rows());
}

AngleDirection::Rows AngleDirection::collectRows(const SceneReferencePlane& plane)
{
    const Angles angles(&plane);
    const bool listsGroups = plane.isShowFromCollisiongroups();
    // Beside regions the new planes stay remembered for the next refresh. Once fitting planes are
    // the subject they are all listed anyway, so the set is emptied.
    const std::set<std::uint64_t> newPlanes = listsGroups ? m_NewPlanes.get() : m_NewPlanes.exchange({});
    Rows rows = listsGroups ? collectGroupRows(angles) : Rows();
    for (const auto& fitted : m_Scene->getSceneElementsOfType(SceneFittingPlane::TypeName))
        if (!listsGroups || newPlanes.count(fitted->getSerialNumber()))
            rows << createRow(angles, static_cast<const SceneFittingPlane*>(fitted.get()));
    return rows;
}

/// In the items that are there, so that the list stays where the user has scrolled to.
void AngleDirection::showRows(const Rows& rows)
{
    // Surplus items go from the end: with 5 items and 3 rows, items 4 and 3. Taking an item out
    // passes it to the caller, hence the delete.
    while (mp_Tree->topLevelItemCount() > rows.size())
        delete mp_Tree->takeTopLevelItem(mp_Tree->topLevelItemCount() - 1);
    for (int row = 0; row < rows.size(); ++row) {
        // A new item appends itself to the tree, so its index is the row again.
        QTreeWidgetItem* const item =
            row < mp_Tree->topLevelItemCount() ? mp_Tree->topLevelItem(row) : new QTreeWidgetItem(mp_Tree);
        for (int column = 0; column < rows[row].size(); ++column)
            item->setText(column, rows[row][column]);
    }
}

// The serial number is stored before the refresh is requested, so that the refresh finds it.
void AngleDirection::elementAdded(const Event* event)
{
    const auto& element = *static_cast<const SceneElement*>(event->getData());
    if (element.getTypeName() == SceneReferencePlane::TypeName)
        rebuild();
    else if (element.getTypeName() == SceneFittingPlane::TypeName)
        m_NewPlanes.with([&](auto& planes) { planes.insert(element.getSerialNumber()); });
    m_Refresher.request();
}

void AngleDirection::elementRemoved(const Event* event)
{
    if (static_cast<const SceneElement*>(event->getData())->getTypeName() == zeb::scene::SceneVCGModel::TypeName)
        rebuild();
}

void AngleDirection::lockPanel(const Event*)
{
    // refresh() turns this into a disabled, empty list.
    m_IsLocked = true;
    m_Refresher.request();
}

void AngleDirection::unlockPanel(const Event*)
{
    // A flag and not a count: one unlocking event ends the lock, however many locking events came
    // before.
    m_IsLocked = false;
    rebuild();
}

// Forgets the new planes, as the regions they were listed behind are no longer the same.
void AngleDirection::rebuild(const Event*)
{
    m_NewPlanes.exchange({});
    m_Refresher.request();
}

} // namespace zeb::gui::diagram
