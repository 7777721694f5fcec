#include "module_project/moduleproject.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/overseer.h"
#include "module_project/unsavedchanges.h"

#include <QMainWindow>

using namespace zeb::main;

namespace zeb::project {

InformationObject* ModuleProject::createInformation()
{
    return new InformationObject("Load and save project files", "Project",
                                 QIcon(":/module_project/image/project_open.png"), QUrl(), QUrl());
}

ModuleProject::ModuleProject(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("Project");
    m_Positions[CommandGUIDescriptor::MENU] = {{QObject::tr("Project"), MenuAndToolbarManager::Position(1000)}};
}

ModuleProject::~ModuleProject()
{
    zeb::events::EventHandler::unregisterEventTypes("Project");
}

int ModuleProject::getInterfaceVersion() const
{
    return 1;
}

/// What changes a project tells nobody, so the mark of changes in the title looks for itself.
void ModuleProject::initialize(boost::function<void(QString)>)
{
    QObject::connect(&m_TitleUpdate, &QTimer::timeout,
                     [] { Overseer::getMainWindow()->setWindowModified(seemsUnsaved()); });
    m_TitleUpdate.start(500);
}

void ModuleProject::finalize() {}

} // namespace zeb::project

extern "C" ModuleFactory* getFactory()
{
    return zeb::project::ModuleProject::ModuleProjectFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::project::ModuleProject::ModuleProjectFactory::recycle();
}
