/*
 * Exports contact data to a file, as a script command and as a function for other code. Both take
 * the same way: exportCollisionData() builds the text of a command call and has it executed
 * inline. The command reads its arguments by the selected parameter set, checks mode and step, and
 * leaves the writing to the Handler. The mode is a pair of bits, one for all steps and one for the
 * Excel form.
 */
#include "module_collision/commands/exportcollisiondata.h"

#include "kernel/exception.h"
#include "kernel/log/tellsaved.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/future.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"

using namespace zeb::main;
using zeb::collision::Handler;
using zeb::log::warn;

namespace zeb::commands::collision {

namespace {

constexpr char CommandName[] = "exportcollisiondata";

/// The bits of "mode".
enum Mode : unsigned { AllSteps = 1, ForExcel = 2 };

// Appends to whatever the set already holds, so file and mode come first for all models but after
// the element name in the other two sets.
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
        : StepCommand(new CommandDescriptor(QObject::tr("Exports collision data"), CommandName))
    {
        m_ExecutionMode = Ordered;
        m_MustFinish = true;
        ParameterSet ofElement(OneElement, QObject::tr("Export all collision data of element"));
        ofElement.addParameter(new Parameter<QString>("elementname", QObject::tr("Name of the scenelement")));
        ofElement = withFileAndMode(ofElement);
        // The current step is the user's choice in the window, which a script cannot repeat.
        ParameterSet ofStep = ofElement;
        // The copy still carries the ID of its source; without a new one execute() could not tell
        // the two sets apart.
        ofStep.setID(OneStep);
        ofStep.setParameterSetName(QObject::tr("Export collision data of one timestep"));
        // Added last, which puts it at position 3, after element, file and mode; readArguments()
        // relies on that position.
        ofStep.addParameter(new Parameter<unsigned>("timestep", QObject::tr("Number of the timestep, from 0")));
        getParameterSets() = {withFileAndMode(ParameterSet(AllModels, QObject::tr("Export all collision data"))),
                              ofElement, ofStep};
    }

    void execute() override
    {
        QString element, file;
        unsigned mode = 0, step = 0;
        if (!readArguments(element, file, mode, step))
            return warn("Parameter failure");
        // Both bits together make 3, the highest valid mode; 4 is refused.
        if (mode > (AllSteps | ForExcel))
            return warn("Invalid mode selected.");
        // Just a hint: the export goes on under the given name.
        if (!file.endsWith(".csv"))
            warn("Filename does not end with .csv");

        updateProcessed(-1);
        prepareToReadSteps();
        // With 5 steps, 4 is accepted and 5 is not. Without any steps the limit is 1, so the sets
        // that leave the step at 0 still get through.
        if (step >= std::max(1ul, Handler::getInstance()->getNumberOfTimeSteps()))
            return warn(QString("Timestep %1 does not exist").arg(step));
        // A step given by number goes before the bit for all steps. Otherwise mode 3, for
        // instance, exports all steps and mode 2 the current one.
        const int steps = getSelectedID() == OneStep ? int(step)
                          : mode & AllSteps          ? Handler::AllTimeSteps
                                                     : Handler::CurrentTimeStep;
        // The Handler's flag has the opposite sense of the Excel bit. A failed write leaves by
        // exception, so the lines below do not announce a file that was not written.
        if (!Handler::getInstance()->exportTimesteps(steps, !(mode & ForExcel), file, element))
            throw zeb::Exception(QObject::tr("Could not write %1").arg(file));
        zeb::log::Logger::log(3000, "Timesteps exported to: %s", file.toLocal8Bit().constData());
        zeb::log::tellSaved(file);
    }

private:
    enum Set { AllModels = 0, OneElement = 1, OneStep = 2 };

    bool readArguments(QString& element, QString& file, unsigned& mode, unsigned& step) const
    {
        const ParameterSet* const set = getSelectedParameterSet();
        if (getSelectedID() == AllModels)
            return readParameters(set, file, mode);
        return readParameters(set, element, file, mode) && (getSelectedID() != OneStep || readParameter(set, 3, step));
    }
};

const bool isRegistered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<ExportCollisionData>();

} // namespace

bool exportCollisionData(const QString& file, const QString& modelName, std::optional<unsigned long> step,
                         bool forExcel)
{
    using zeb::util::quoteArgument;
    // The step is optional, and its absence means all steps: no step with Excel gives 1 + 2 = 3, a
    // given step without Excel gives 0.
    const int mode = int(!step) * AllSteps + int(forExcel) * ForExcel;
    QStringList arguments{quoteArgument(file), QString::number(mode)};
    // A step needs the model name in front of it even if that is empty, because the set with a
    // step has four arguments. Step 4 of a file "a.csv" without a model thus becomes an empty
    // name, the file, 0 and 4.
    if (step || !modelName.isEmpty())
        arguments.prepend(quoteArgument(modelName));
    if (step)
        arguments.append(QString::number(*step));
    Overseer::executeCommand(QString("%1(%2)").arg(CommandName, arguments.join(',')), Command::Inline, true);
    // The state can be asked right away, since the command was executed inline.
    return ModuleManager::getCommand(CommandName)->getFuture()->getState() == Future::Finished;
}

} // namespace zeb::commands::collision
