#pragma once

#include "module_scene/gui/refresher.h"

#include <QListWidget>

namespace zeb::gui {

/// The lines of a scene with their colours and lengths.
class SetupLinesGUI : public QListWidget
{
    Q_OBJECT
public:
    explicit SetupLinesGUI(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent = nullptr);

    /// Lists the lines that the scene has now, whatever the change was. The list follows the scene by itself.
    void updateList(const zeb::scene::Scene::sChangeInfos* change = nullptr);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    class LinesItem;

    /// Null, with a word in the log, without a current row.
    const LinesItem* getCurrentItem() const;
    void deleteItem();
    void changeColor();
    void rename(const zeb::scene::SceneElement& lines, const QString& name);

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    QMenu* mp_ContextMenu;
    Refresher m_Refresher;
};

} // namespace zeb::gui
