#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/octrees/sceneoctree.h"

#include <QDockWidget>

namespace zeb::gui::collision {

/// Chooses the levels that an octree element shows. It stands in a dock of its own, which goes with the element.
class SceneOctreeGUI : public QWidget
{
public:
    explicit SceneOctreeGUI(zeb::scene::collision::SceneOctreeBase* element);
    ~SceneOctreeGUI() override;

    void depthValueChanged(int depth);
    void onlyLevel(bool only);

private:
    void elementDies(const zeb::main::Event* event);

    const zeb::scene::SceneElement::WeakHandle m_Element;
    QDockWidget* const mp_Dock;
};

} // namespace zeb::gui::collision
