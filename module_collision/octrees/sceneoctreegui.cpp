/*
 * Builds the dock panel that sets how deep an octree element is drawn. The widgets start from the
 * element's values, and their signals then write changes back through a weak handle. When the
 * element is about to be deleted, the panel's dock goes too, and takes the panel with it.
 */
#include "module_collision/octrees/sceneoctreegui.h"

#include "kernel/gui/typedfield.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_scene/tree/sceneevents.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>

using zeb::scene::collision::SceneOctreeBase;

namespace zeb::gui::collision {

SceneOctreeGUI::SceneOctreeGUI(SceneOctreeBase* element)
    : m_Element(element->getWeakHandle())
    , mp_Dock(zeb::main::Overseer::registerDockWidget("SceneOctree", Qt::RightDockWidgetArea))
{
    auto* const depth = new IntegerField;
    // The range comes before the value, which the spin box would otherwise clamp to its default
    // range. A stored depth beyond the octree is shown as the greatest one, but not written back,
    // as the signal is not yet connected.
    depth->setRange(0, int(element->getOctreeDepth()));
    depth->setValue(int(element->getShowUntilDepth()));
    connect(depth, qOverload<int>(&QSpinBox::valueChanged), this, &SceneOctreeGUI::depthValueChanged);

    auto* const only = new QCheckBox(tr("only show current level"));
    only->setChecked(element->isOnlyLevel());
    connect(only, &QCheckBox::toggled, this, &SceneOctreeGUI::onlyLevel);

    auto* const row = new QHBoxLayout;
    row->addWidget(new QLabel(tr("Visible depth:")));
    row->addStretch();
    row->addWidget(depth);
    auto* const layout = new QVBoxLayout(this);
    layout->addLayout(row);
    layout->addWidget(only);
    layout->addStretch();

    mp_Dock->hide();
    // Makes the dock the parent and owner of this panel.
    mp_Dock->setWidget(this);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_BEFORE_DELETED, &SceneOctreeGUI::elementDies,
                      static_cast<zeb::scene::SceneElement*>(element));
}

SceneOctreeGUI::~SceneOctreeGUI()
{
    // Keeps later events from reaching a destroyed panel.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void SceneOctreeGUI::depthValueChanged(int depth)
{
    // Does nothing once the element is gone. The cast holds because the handle was taken from a
    // SceneOctreeBase, and the range keeps the depth from being negative.
    if (const auto element = m_Element.lock())
        static_cast<SceneOctreeBase&>(*element).setShowUntilDepth(depth);
}

void SceneOctreeGUI::onlyLevel(bool only)
{
    if (const auto element = m_Element.lock())
        static_cast<SceneOctreeBase&>(*element).setOnlyLevel(only);
}

void SceneOctreeGUI::elementDies(const zeb::main::Event*)
{
    // Deletion waits for the event loop, so the panel is not destroyed inside its own handler.
    mp_Dock->deleteLater();
}

} // namespace zeb::gui::collision
