#include "module_scene/gui/setuppointsgui.h"

#include "kernel/main/listen.h"
#include "kernel/util/zobserver.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/updaterows.h"
#include "module_scene/sceneevents.h"

#include <QContextMenuEvent>
#include <QMenu>

using zeb::scene::Scene;
using zeb::scene::SelectedPoint;
using zeb::util::ZPointer;

namespace zeb::gui {

/// Hears when points have moved.
class SetupPointsGUI::PointObserver : public zeb::util::ZObserver
{
public:
    explicit PointObserver(DeferredUpdate& refresh)
        : m_Refresh(refresh)
    {
    }
    void update(void*, void*) override { m_Refresh.request(); }

private:
    DeferredUpdate& m_Refresh;
};

/// Shows its point as it is at the moment, so that it only has to be painted again.
class SetupPointsGUI::PointsItem : public QListWidgetItem
{
public:
    PointsItem(const ZPointer<SelectedPoint>& point, SetupPointsGUI& list)
        : QListWidgetItem(nullptr, UserType)
        , shown(point)
        , m_List(list)
    {
        shown->attachObserver(m_List.mp_PointObserver.get());
    }
    ~PointsItem() override { shown->detachObserver(m_List.mp_PointObserver.get()); }

    QVariant data(int role) const override
    {
        if (role == Qt::DecorationRole)
            return getVisibilityIcon(!shown->isHidden());
        if (role != Qt::DisplayRole)
            return QListWidgetItem::data(role);
        const zeb::math::Vector4 place = shown->getTransformedPoint() * m_List.m_Scene->getMeasuring();
        return shown->getElementName() + ": " + formatVector(place[0], place[1], place[2]);
    }

    const ZPointer<SelectedPoint> shown;

private:
    const SetupPointsGUI& m_List;
};

SetupPointsGUI::SetupPointsGUI(const ZPointer<Scene>& scene, QWidget* parent)
    : QListWidget(parent)
    , m_Scene(scene)
    , mp_ContextMenu(new QMenu(this))
    , m_Refresh([this] { updateList(); })
    , mp_PointObserver(new PointObserver(m_Refresh))
{
    setSelectionMode(ExtendedSelection);
    setUniformItemSizes(true);
    mp_ContextMenu->addAction(tr("Delete"), this, &SetupPointsGUI::deleteSelected);
    mp_Hidden = mp_ContextMenu->addAction(tr("Hidden"));
    mp_Hidden->setCheckable(true);
    connect(mp_Hidden, &QAction::triggered, this, &SetupPointsGUI::hideSelected);
    connect(this, &QListWidget::itemSelectionChanged, this, &SetupPointsGUI::selectPoints);

    for (const unsigned long event : {zeb::events::POINTS_SELECTED, zeb::events::POINTS_DESELECTED,
                                      zeb::events::POINTS_REPLACED, zeb::events::SCENE_MEASURING_CHANGED})
        zeb::main::listen(this, event, &SetupPointsGUI::pointsChanged, m_Scene.get());
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_RENAMED, &SetupPointsGUI::pointsChanged);
    updateList();
}

SetupPointsGUI::~SetupPointsGUI()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
    const QSignalBlocker blocker(this);
    clear();
}

void SetupPointsGUI::pointsChanged(const zeb::main::Event*)
{
    m_Refresh.request();
}

Scene::PointList SetupPointsGUI::getPoints() const
{
    const std::lock_guard guard(*m_Scene);
    return m_Scene->getSelectedPoints();
}

void SetupPointsGUI::updateList()
{
    const QSignalBlocker blocker(this);
    updateRows<PointsItem>(*this, getPoints(), [this](const auto& point) { return new PointsItem(point, *this); });
    viewport()->update();
}

void SetupPointsGUI::selectPoints()
{
    for (int row = 0; row < count(); ++row)
        static_cast<PointsItem*>(item(row))->shown->setSelected(item(row)->isSelected());
    m_Scene->informObservers(nullptr);
}

void SetupPointsGUI::hideSelected(bool hide)
{
    for (QListWidgetItem* const item : selectedItems())
        static_cast<PointsItem*>(item)->shown->setHidden(hide);
    viewport()->update();
    m_Scene->informObservers(nullptr);
}

/// From the last one to the first, so that the numbers of the others stay right.
void SetupPointsGUI::deleteSelected()
{
    QSet<const SelectedPoint*> selected;
    for (QListWidgetItem* const item : selectedItems())
        selected.insert(static_cast<PointsItem*>(item)->shown.get());
    const Scene::PointList points = getPoints();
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
    mp_Hidden->setChecked(static_cast<const PointsItem*>(item)->shown->isHidden());
    mp_ContextMenu->popup(event->globalPos());
}

} // namespace zeb::gui
