/*
 * Implements the command clearpoints, which empties the simple and the advanced result whichever
 * mode is selected, and registers it with the trajectory module.
 */
#include "kernel/log/logger.h"
#include "kernel/main/command/command.h"
#include "kernel/main/running/calculation.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

namespace {

/// Empties both results; the contacts keep their time steps.
class ClearPoints : public Command
{
public:
    ClearPoints()
        : Command(new CommandDescriptor(QObject::tr("Deletes all collision points"), "clearpoints"))
    {
        m_ExecutionMode = Ordered;
    }

    void execute() override
    {
        // Held until execute() returns, so it covers the emptying of both results.
        const CalculationBarrier barrier(CalculationBarrier::Stop);
        TrajectoryHandler& handler = *TrajectoryHandler::getInstance();
        // Asked before the results are emptied, since afterwards there is nothing left to find.
        // Without a result the scene is not marked as changed.
        if (handler.hasResult())
            zeb::scene::_GlobalScene()->setChanged(true);
        handler.getTrajectoryInfo()->setPoints({});
        handler.getAdvancedTrajectoryInfo()->setTrianglesAndMatrices({}, {}, {}, {});
        zeb::log::Logger::log(3000, "All trajectory points were removed");
    }
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<ClearPoints>();

} // namespace

} // namespace zeb::commands::trajectory
