#include "kernel/events/globalevents.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/overseer.h"
#include "module_project/moduleproject.h"

using namespace zeb::main;

namespace zeb::commands::project {

namespace {

/// Opens the settings that belong to the project.
class ViewProjectSettings : public Command
{
public:
    ViewProjectSettings()
        : Command(new CommandDescriptor("Views the project settings", "viewprojectsettings"),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Project"), 110,
                                           "viewprojectsettings", "Settings", new QIcon(":/image/settings.png")))
    {
        m_ExecutionMode = Application;
        disableOn(zeb::events::SETTINGS_LOCKED, true);
        disableOn(zeb::events::SETTINGS_UNLOCKED, false);
    }

    ~ViewProjectSettings() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override { Overseer::executeCommand("viewsettings(Settings)", Application, false); }

private:
    void disableOn(unsigned long event, bool disable)
    {
        const auto function = [this, disable](const Event*) { disableCommand(disable); };
        EventManager::registerEventFunction(event, new EventManager::Function(function), this, nullptr);
    }
};

const bool m_Registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<ViewProjectSettings>();

} // namespace

} // namespace zeb::commands::project
