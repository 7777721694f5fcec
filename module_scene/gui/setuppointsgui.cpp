/*
 * Lists the selected points of a scene and lets the user mark, hide and delete them. Rows hold
 * counted handles to their points and read them when painted, while m_Refresher runs updateList()
 * after changes. Marking and hiding are written straight into the points and then announced to the
 * scene's observers; deleting goes through commands.
 */
#include "module_scene/gui/setuppointsgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/look.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/updaterows.h"
#include "module_scene/tree/sceneevents.h"

#include <QContextMenuEvent>
#include <QMenu>

using zeb::scene::Scene;
using zeb::scene::SelectedPoint;
using zeb::util::ZPointer;

namespace zeb::gui {

/// Shows its point as it is at the moment, so that it only has to be painted again.
class SetupPointsGUI::PointsItem : public QListWidgetItem
{
public:
    // The watch ties this one point to the list's refresher, so each row must be gone before
    // m_Refresher is; the list's destructor sees to that.
    PointsItem(const ZPointer<SelectedPoint>& point, SetupPointsGUI& list)
        : QListWidgetItem(nullptr, UserType)
        , shown(point)
        , m_Watch(list.m_Refresher, *point)
    {
    }

    QVariant data(int role) const override
    {
        // The icon tells whether the point is hidden, and no check for a missing point is needed,
        // as the handle keeps it alive.
        if (role == Qt::DecorationRole)
            return getVisibilityIcon(!shown->isHidden());
        if (role != Qt::DisplayRole)
            return QListWidgetItem::data(role);
        return describePoint(*shown);
    }

    const ZPointer<SelectedPoint> shown;

private:
    Refresher::Watch m_Watch;
};

SetupPointsGUI::SetupPointsGUI(const ZPointer<Scene>& scene, QWidget* parent)
    : QListWidget(parent)
    , m_Scene(scene)
    , mp_ContextMenu(new QMenu(this))
    , m_Refresher([this] { updateList(); })
{
    setSelectionMode(ExtendedSelection);
    setUniformItemSizes(true);
    setIconSize(zeb::gui::getIconSize(16));
    mp_ContextMenu->addAction(tr("Delete"), this, &SetupPointsGUI::deleteItem);
    mp_Hidden = mp_ContextMenu->addAction(tr("Hidden"));
    mp_Hidden->setCheckable(true);
    // Bound to triggered, which only the user's choice sends. The setChecked() in
    // contextMenuEvent() therefore sets the tick without hiding anything.
    connect(mp_Hidden, &QAction::triggered, this, &SetupPointsGUI::hideItem);
    connect(this, &QListWidget::itemSelectionChanged, this, &SetupPointsGUI::selectPoints);

    using namespace zeb::events;
    m_Refresher.follow({POINTS_SELECTED, POINTS_DESELECTED, POINTS_REPLACED, SCENE_MEASURING_CHANGED}, m_Scene.get());
    m_Refresher.follow({SCENE_ELEMENT_RENAMED, SETTINGS_CHANGED});
    updateList();
}

SetupPointsGUI::~SetupPointsGUI()
{
    // The rows use the refresher.
    const QSignalBlocker blocker(this);
    clear();
}

void SetupPointsGUI::updateList()
{
    updateRows<PointsItem>(*this, m_Scene->getSelectedPoints(),
                           [this](const auto& point) { return new PointsItem(point, *this); });
}

void SetupPointsGUI::selectPoints()
{
    // Every point gets its state, not just the changed ones, so points that lost their mark are
    // reset too. Observers are told once, after the last.
    for (int row = 0; row < count(); ++row)
        static_cast<PointsItem*>(item(row))->shown->setSelected(item(row)->isSelected());
    m_Scene->informObservers(nullptr);
}

void SetupPointsGUI::hideItem(bool hide)
{
    // Applies the new state to all selected rows, whatever each had before.
    for (QListWidgetItem* const item : selectedItems())
        static_cast<PointsItem*>(item)->shown->setHidden(hide);
    m_Scene->setChanged(true);
    viewport()->update();
    m_Scene->informObservers(nullptr);
}

/// From the last one to the first, so that the numbers of the others stay right.
void SetupPointsGUI::deleteItem()
{
    QSet<const SelectedPoint*> selected;
    for (QListWidgetItem* const item : selectedItems())
        selected.insert(static_cast<PointsItem*>(item)->shown.get());
    // Works on its own copy, since each command may alter the scene's list during the loop. With
    // five points and numbers 1 and 3 selected, 3 is removed first; starting with 1 would have
    // turned the old 3 into 2.
    const Scene::PointList points = m_Scene->getSelectedPoints();
    int number = static_cast<int>(points.size());
    for (auto point = points.rbegin(); point != points.rend(); ++point) {
        --number;
        if (selected.contains(point->get()))
            runCommand(QString("removeselectedpoint(%1)").arg(number));
    }
}

void SetupPointsGUI::contextMenuEvent(QContextMenuEvent* event)
{
    const QListWidgetItem* const item = itemAt(event->pos());
    if (!item)
        return;
    // The tick shows the state of the row under the mouse, even if others are selected as well.
    mp_Hidden->setChecked(static_cast<const PointsItem*>(item)->shown->isHidden());
    mp_ContextMenu->popup(event->globalPos());
}

} // namespace zeb::gui
