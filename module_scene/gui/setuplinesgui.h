#pragma once

#include "kernel/gui/deferredupdate.h"
#include "module_scene/scene.h"

#include <QListWidget>

namespace zeb::gui {

/// The lines of a scene with their colours and lengths.
class SetupLinesGUI : public QListWidget
{
    Q_OBJECT
public:
    explicit SetupLinesGUI(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent = nullptr);
    ~SetupLinesGUI() override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    class LinesItem;

    void linesChanged(const zeb::main::Event* event);
    /// Null, with a word in the log, without a current row.
    const LinesItem* getCurrentItem() const;
    void deleteItem();
    void changeColor();
    void rename(const zeb::scene::SceneElement& lines, const QString& name);

    void updateList();

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    QMenu* mp_ContextMenu;
    DeferredUpdate m_Refresh;
};

} // namespace zeb::gui
