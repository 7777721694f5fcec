/*
 * Ties the trajectory handler to the life of the module: initialize asks for the instance while
 * the progress is shown, and the destructor deletes it. The constructor only sets where the
 * command group stands in menu, toolbar and settings.
 */
#include "module_trajectory/moduletrajectory.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;

namespace zeb::trajectory {

InformationObject* ModuleTrajectory::createInformation()
{
    return new InformationObject("offers funtionality for model trajectories", "Trajectory",
                                 QIcon(":/module_trajectory/image/trajectoryicon.png"));
}

ModuleTrajectory::ModuleTrajectory(InformationObject* information)
    : Module(information)
{
    const QString group = QObject::tr("Trajectory");
    m_Positions[CommandGUIDescriptor::MENU] = {{group, 4000}};
    m_Positions[CommandGUIDescriptor::TOOLBAR] = {{group, 600}};
    m_Positions[CommandGUIDescriptor::SETTINGS] = {{group, 400}};
}

ModuleTrajectory::~ModuleTrajectory()
{
    // The module disposes of the handler, so a pointer to it must not be used after this.
    delete TrajectoryHandler::getInstance();
}

void ModuleTrajectory::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing trajectory");
    // Called for its effect alone; the result is not needed here.
    TrajectoryHandler::getInstance();
}

} // namespace zeb::trajectory

ZEB_MODULE(zeb::trajectory::ModuleTrajectory)
