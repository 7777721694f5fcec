#include "module_project/moduleproject.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "module_project/undoredoadapter.h"

using namespace zeb::main;

namespace zeb::project {

InformationObject* ModuleProject::createInformation()
{
    return new InformationObject("Load and save project files", "Project",
                                 QIcon(":/module_project/image/project_open.png"), QUrl(), QUrl());
}

ModuleProject::ModuleProject(InformationObject* information)
    : Module(information)
    , mp_UndoRedoAdapter(std::make_unique<zeb::events::project::UndoRedoAdapter>())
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

void ModuleProject::initialize(boost::function<void(QString)>) {}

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
