#include "kernel/exception.h"
#include "kernel/log/tellsaved.h"
#include "kernel/log/warn.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;
using zeb::collision::Handler;

namespace zeb::commands::collision {

namespace {

constexpr char LogSource[] = "commands/exportcollisiondata";
constexpr zeb::log::Warner warn(LogSource);

/// The bits of "mode".
enum Mode : unsigned { AllSteps = 1, ForExcel = 2 };

ParameterSet withFileAndMode(ParameterSet set)
{
    set.addParameter(new Parameter<QString>("filename", QObject::tr("Name of the file to export the data")));
    set.addParameter(new Parameter<unsigned>(
        "mode", QObject::tr("0=Export current timestep; 1=Export all timesteps; 2=Export current timestep (Excel); "
                            "3=Export all timesteps (Excel)")));
    return set;
}

/// Writes the groups of the current or of all time steps to a file that spreadsheets read.
class ExportCollisionData : public StepCommand
{
public:
    ExportCollisionData()
        : StepCommand(new CommandDescriptor(QObject::tr("Exports collision data"), "exportcollisiondata"))
    {
        m_ExecutionMode = Ordered;
        m_MustFinish = true;
        ParameterSet ofElement(OneElement, QObject::tr("Export all collision data of element"));
        ofElement.addParameter(new Parameter<QString>("elementname", QObject::tr("Name of the scenelement")));
        getParameterSets() = {withFileAndMode(ParameterSet(AllModels, QObject::tr("Export all collision data"))),
                              withFileAndMode(ofElement)};
    }

    void execute() override
    {
        QString element, file;
        unsigned mode = 0;
        const ParameterSet* const set = getSelectedParameterSet();
        if (!(getSelectedID() == OneElement ? readParameters(set, element, file, mode)
                                            : readParameters(set, file, mode)))
            return warn("Parameter failure");
        if (mode > (AllSteps | ForExcel))
            return warn("Invalid mode selected.");
        if (!file.endsWith(".csv"))
            warn("Filename does not end with .csv");

        updateProcessed(-1);
        prepareToReadSteps();
        const int steps = mode & AllSteps ? Handler::AllTimeSteps : Handler::CurrentTimeStep;
        if (!Handler::getInstance()->exportTimesteps(steps, !(mode & ForExcel), file, element))
            throw zeb::Exception(QObject::tr("Could not write %1").arg(file), LogSource, __LINE__, __func__);
        zeb::log::Logger::log(3000, LogSource, __LINE__, __func__, nullptr, "Timesteps exported to: %s",
                              file.toLocal8Bit().constData());
        zeb::log::tellSaved(file);
    }

private:
    enum Set { AllModels = 0, OneElement = 1 };
};

const bool m_Registered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<ExportCollisionData>();

} // namespace

} // namespace zeb::commands::collision
