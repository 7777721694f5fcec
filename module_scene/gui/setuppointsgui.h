#pragma once

#include "module_scene/gui/refresher.h"

#include <QListWidget>

namespace zeb::gui {

/// The selected points of a scene in the order in which they were picked.
class SetupPointsGUI : public QListWidget
{
    Q_OBJECT
public:
    explicit SetupPointsGUI(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent = nullptr);
    ~SetupPointsGUI() override;

    /// Lists the points that the scene has now. The list follows the scene by itself.
    void updateList();

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    class PointsItem;

    void selectPoints();
    void hideItem(bool hide);
    void deleteItem();

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    QMenu* mp_ContextMenu;
    QAction* mp_Hidden;
    Refresher m_Refresher;
};

} // namespace zeb::gui
