#include "module_trajectory/moduletrajectory.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;

namespace zeb::trajectory {

InformationObject* ModuleTrajectory::createInformation()
{
    return new InformationObject("offers funtionality for model trajectories", "Trajectory",
                                 QIcon(":/module_trajectory/image/trajectoryicon.png"), QUrl(), QUrl());
}

ModuleTrajectory::ModuleTrajectory(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("Trajectory");
    const QString group = QObject::tr("Trajectory");
    m_Positions[CommandGUIDescriptor::MENU] = {{group, MenuAndToolbarManager::Position(4000)}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{group, MenuAndToolbarManager::Position(600)}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{group, MenuAndToolbarManager::Position(400)}};
}

ModuleTrajectory::~ModuleTrajectory()
{
    zeb::events::EventHandler::unregisterEventTypes("Trajectory");
    delete TrajectoryHandler::getInstance();
}

int ModuleTrajectory::getInterfaceVersion() const
{
    return 1;
}

void ModuleTrajectory::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing trajectory");
    TrajectoryHandler::getInstance();
}

void ModuleTrajectory::finalize() {}

} // namespace zeb::trajectory

extern "C" ModuleFactory* getFactory()
{
    return zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::recycle();
}
