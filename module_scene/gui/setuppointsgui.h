#pragma once

#include "kernel/gui/deferredupdate.h"
#include "module_scene/scene.h"

#include <QListWidget>

namespace zeb::gui {

/// The selected points of a scene in the order in which they were picked.
class SetupPointsGUI : public QListWidget
{
    Q_OBJECT
public:
    explicit SetupPointsGUI(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent = nullptr);
    ~SetupPointsGUI() override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    class PointsItem;
    class PointObserver;

    void pointsChanged(const zeb::main::Event* event);
    zeb::scene::Scene::PointList getPoints() const;
    void selectPoints();
    void hideSelected(bool hide);
    void deleteSelected();

    void updateList();

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    QMenu* mp_ContextMenu;
    QAction* mp_Hidden;
    DeferredUpdate m_Refresh;
    std::unique_ptr<PointObserver> mp_PointObserver;
};

} // namespace zeb::gui
