/*
 * Deletes all time steps or an inclusive range of them, through the Handler. Running calculations
 * are stopped first, then the steps are counted before and after the deletion. The difference
 * decides whether the scene counts as changed and is what the log reports.
 */
#include "kernel/log/logger.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using zeb::collision::Handler;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "deletetimesteps";

// Converted to a signed number, since execute() subtracts one count from another.
int countSteps()
{
    return int(Handler::getInstance()->getNumberOfTimeSteps());
}

/// Deletes all time steps of all models, or a range of them.
class DeleteTimesteps : public StepCommand
{
public:
    DeleteTimesteps()
        : StepCommand(new CommandDescriptor(QObject::tr("Deletes timesteps if available"), CommandName),
                      createEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Collision"), 100, CommandName,
                                  QObject::tr("Delete timesteps"), "deletetimestep"))
    {
        m_ExecutionMode = Application;
        ParameterSet range(Range, QObject::tr("delete timestep range"));
        range.addParameter(new Parameter<double>("from", QObject::tr("Delete from index (inclusive)")));
        range.addParameter(new Parameter<double>("to", QObject::tr("Delete to index (inclusive)")));
        getParameterSets() = {ParameterSet(All, QObject::tr("Delete all timesteps")), range};
    }

    void execute() override
    {
        // Declared first and kept until execute() returns, so it covers the preparation, both
        // counts and the deletion.
        const CalculationBarrier barrier(CalculationBarrier::Stop);
        if (!prepareToChangeSteps() || !requireModels())
            return;
        const int before = countSteps();
        if (getSelectedID() == All)
            Handler::getInstance()->deleteAllTimesteps();
        else if (getSelectedID() == Range && !deleteRange())
            return;

        const int deleted = before - countSteps();
        // With no steps to delete the difference is 0, and the scene is not marked as changed,
        // though the log still gets its line.
        if (deleted > 0)
            zeb::scene::_GlobalScene()->setChanged(true);
        zeb::log::Logger::log(3000, "deleted %d from %d timesteps", deleted, before);
    }

private:
    enum Set { All = 0, Range = 1 };

    // Deletes at the same index again and again: for 2 to 4 it makes 4 - 2 + 1 = 3 calls, all with
    // index 2, which remove the former steps 2, 3 and 4. Returns false if the arguments were
    // refused; execute() then ends without a line in the log.
    bool deleteRange() const
    {
        double from = 0, to = 0;
        // The arguments are floating point, so one may be NaN. Each ordered comparison with NaN is
        // false, which could let it pass a check of the range, and its conversion to an integer is
        // undefined.
        const bool areNumbers = readParameters(getSelectedParameterSet(), from, to) && !std::isunordered(from, to);
        const QString fault = areNumbers ? findFaultOfRange(from, to) : "Parameter failure";
        if (!fault.isEmpty()) {
            refuse(fault);
            return false;
        }
        // Each deletion moves the later steps down.
        for (int left = int(to - from + 1); left > 0; --left)
            Handler::getInstance()->deleteTimestep(static_cast<unsigned long>(from));
        return true;
    }
};

const bool isRegistered = zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<DeleteTimesteps>();

} // namespace

} // namespace zeb::commands::collision
