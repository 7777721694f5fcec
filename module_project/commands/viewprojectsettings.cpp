/*
 * Puts a "Settings" entry into the Project menu whose command does no work of its own: it runs the
 * command viewsettings with the argument Settings.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/command/greying.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_project/moduleproject.h"

using namespace zeb::main;

namespace zeb::commands::project {

namespace {

/// Opens the settings that belong to the project.
class ViewProjectSettings : public Command, public Unrecorded
{
public:
    ViewProjectSettings()
        : Command(new CommandDescriptor("Views the project settings", "viewprojectsettings"),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Project"), 110,
                                           "viewprojectsettings", "Settings", new QIcon(":/image/settings.png")))
    {
        m_ExecutionMode = Application;
    }

    void execute() override { Overseer::executeCommand("viewsettings(Settings)", Application, false); }

private:
    // Refers to this command, so it must not outlive it; as a member it cannot.
    Greying m_Greying{*this, zeb::events::SETTINGS_LOCKED, zeb::events::SETTINGS_UNLOCKED};
};

// The registration is a side effect of initialising this constant; its value is not read here.
const bool isRegistered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<ViewProjectSettings>();

} // namespace

} // namespace zeb::commands::project
