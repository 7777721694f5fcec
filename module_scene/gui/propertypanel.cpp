#include "module_scene/gui/propertypanel.h"

#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/tree/sceneevents.h"

#include <QScopedValueRollback>

namespace zeb::gui {

PropertyPanel::PropertyPanel(zeb::scene::SceneElement* element, const QString& title)
    : m_Refresher([this] { refresh(); })
    , mp_Dock(zeb::main::Overseer::registerDockWidget(title, Qt::LeftDockWidgetArea))
    , m_Watch(std::in_place, m_Refresher, *element)
{
    mp_Dock->hide();
    mp_Dock->setWidget(this);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_BEFORE_DELETED, &PropertyPanel::elementDies, element);
}

PropertyPanel::~PropertyPanel()
{
    // The element cannot be gone while its last event is still listened to.
    m_Watch.reset();
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void PropertyPanel::refresh()
{
    const QScopedValueRollback refreshing(m_IsRefreshing, true);
    if (m_Watch)
        updateGUI();
}

/// Waits, since the user may be working with the panel at this very moment.
void PropertyPanel::elementDies(const zeb::main::Event*)
{
    zeb::util::runOnApplicationThread([this] {
        m_Watch.reset();
        m_Connections.reset();
    });
}

} // namespace zeb::gui
