/*
 * Keeps track of the active scene panel through an event and hands it to aim(), which derived
 * commands implement. The same event enables the command or disables it.
 */
#include "module_scene/commands/viewcommand.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/scenepanel.h"

using namespace zeb::main;

namespace zeb::commands::scene {

ViewCommand::ViewCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : Command(descriptor, entry)
{
    listen(this, zeb::events::SCENEPANEL_CHANGED, &ViewCommand::scenePanelChanged);
    // Disabled until the first event brings a panel.
    disableCommand(true);
}

ViewCommand::~ViewCommand()
{
    // Otherwise the event manager would keep a callback into a destroyed object.
    EventManager::unregisterAllEventFunctionsOf(this);
}

void ViewCommand::execute()
{
    // Awaited, so that the next line of a script finds the camera in its place.
    zeb::util::runOnApplicationThread([this] {
        // The QPointer turns null by itself when the panel is destroyed, even before an event says
        // so.
        if (mp_ActivePanel)
            aim(*mp_ActivePanel);
        else
            refuse(QObject::tr("There is no active scene window"));
    });
}

void ViewCommand::scenePanelChanged(const Event* event)
{
    mp_ActivePanel = static_cast<zeb::gui::ScenePanel*>(event->getData());
    disableCommand(!mp_ActivePanel);
}

} // namespace zeb::commands::scene
