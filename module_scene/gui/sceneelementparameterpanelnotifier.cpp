/*
 * Reacts to added, removed and renamed elements by having the factory read its names again. The
 * events lead to notify(), which posts that work to the application thread and then calls
 * update().
 */
#include "module_scene/gui/sceneelementparameterpanelnotifier.h"

#include "kernel/main/event/listen.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/gui/sceneelementparameterpanelfactory.h"
#include "module_scene/tree/sceneevents.h"

#include <QPointer>

namespace zeb::main {

SceneElementParameterPanelNotifier::SceneElementParameterPanelNotifier(SceneElementParameterPanelFactory* factory)
    : Notifier(factory)
    , mp_SceneFactory(factory)
{
    for (const unsigned long event :
         {events::SCENE_ELEMENT_ADDED, events::SCENE_ELEMENT_REMOVED, events::SCENE_ELEMENT_RENAMED})
        listen(this, event, &SceneElementParameterPanelNotifier::elementsChanged);
}

SceneElementParameterPanelNotifier::~SceneElementParameterPanelNotifier()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

// The whole list is read again, so it does not matter which event came or for which element.
void SceneElementParameterPanelNotifier::elementsChanged(const Event*)
{
    notify();
}

void SceneElementParameterPanelNotifier::notify()
{
    // Panels read the list on the application thread, so it changes only there.
    zeb::util::postToApplicationThread([notifier = QPointer<SceneElementParameterPanelNotifier>(this)] {
        // The posted call may run after the notifier has been destroyed; the pointer is null then,
        // and the factory is left alone.
        if (notifier)
            notifier->mp_SceneFactory->updateList();
    });
    update();
}

} // namespace zeb::main
