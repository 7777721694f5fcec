#pragma once

#include "module_scene/gui/refresher.h"

#include <QWidget>

#include <set>

class QTreeWidget;

namespace zeb::scene::diagram {
class SceneReferencePlane;
}

namespace zeb::gui::diagram {

/// Lists dip and dip direction of the contact regions of the current step, or of the fitting planes, as the reference
/// plane says. It keeps texts only, and is empty and disabled while the collision tools are locked or a project loads.
class AngleDirection : public QWidget
{
public:
    AngleDirection();
    ~AngleDirection() override;

private:
    using Rows = QList<QStringList>;

    void showEvent(QShowEvent* event) override;
    void refresh();
    Rows collectRows(const zeb::scene::diagram::SceneReferencePlane& plane);
    void showRows(const Rows& rows);

    void elementAdded(const zeb::main::Event* event);
    void elementRemoved(const zeb::main::Event* event);
    void lockPanel(const zeb::main::Event* event);
    void unlockPanel(const zeb::main::Event* event);
    void rebuild(const zeb::main::Event* event = nullptr);

    QTreeWidget* mp_Tree;
    std::atomic<bool> m_IsLocked{false};
    /// Serial numbers. A plane that has just been fitted is listed also behind regions, until these are others.
    zeb::util::Guarded<std::set<std::uint64_t>> m_NewPlanes;
    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene = zeb::scene::_GlobalScene();
    Refresher m_Refresher{[this] { refresh(); }};
    Refresher::Watch m_SceneWatch{m_Refresher, *m_Scene};
};

} // namespace zeb::gui::diagram
