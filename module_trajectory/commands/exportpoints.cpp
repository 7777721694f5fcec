/*
 * Writes the current trajectory result to a text file, by command or through a file dialog. The
 * dialog only composes a command text, so both ways meet in execute(), which reads the file name
 * and lets saveAscii() choose the result by the selected mode. The template save() then does the
 * same work for points and triangles.
 */
#include "kernel/io/replacementfile.h"
#include "kernel/log/tellsaved.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_trajectory/commands/pointfilecommand.h"
#include "module_trajectory/io/pointfiles.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using namespace zeb::trajectory;
using zeb::log::warn;

namespace zeb::commands::trajectory {

namespace {

// Used both for the registration and for the text that ask() runs, so the two cannot drift apart.
constexpr char CommandName[] = "exportpoints";

/// Writes the points or the triangles of the current result to a text file.
class ExportPoints : public PointFileCommand
{
public:
    ExportPoints()
        : PointFileCommand(CommandName, QObject::tr("Exports the calculated trajectory points"),
                           QObject::tr("Export calculated points"), "exportcollisionpoints", QFileDialog::AcceptSave)
    {
        m_ExecutionMode = Ordered;
        m_MustFinish = true;
        addSetWithFile(QString(), QObject::tr("The name of the file to save the points"));
        getCommandGUIDescriptors().front()->setGUIOpenFunction([this](QAction*, CommandGUIDescriptor*) { ask(); });
    }

    void execute() override
    {
        QString file;
        if (getSelectedID() != 0)
            return warn("Invalid ParameterSet selected");
        if (!readParameters(getSelectedParameterSet(), file))
            return refuse(4000, "Parameter failure");
        if (isTextFile(file))
            saveAscii(file);
    }

private:
    void ask() const
    {
        // The dialog belongs to the temporary pointer and is deleted at the end of this statement.
        // An empty name means that nothing was chosen, and no command is run.
        const QString file = std::unique_ptr<zeb::util::ZFileDialog>(createDialog())->askForFile();
        if (!file.isEmpty())
            Overseer::executeNativeCommand(QString("%1(%2)").arg(CommandName, zeb::util::quoteArgument(file)));
    }

    void saveAscii(const QString& file)
    {
        TrajectoryHandler* const handler = TrajectoryHandler::getInstance();
        // Each known mode returns from within the switch; another value falls through to the
        // warning below it.
        switch (handler->getSelectedMode()) {
        case TrajectoryHandler::SIMPLE:
            return save(file, handler->getTrajectoryInfo()->getSnapshot(), "simple", QObject::tr("Saving points"));
        case TrajectoryHandler::ADVANCED:
            return save(file, handler->getAdvancedTrajectoryInfo()->getSnapshot(), "advanced",
                        QObject::tr("Saving triangles"));
        }
        refuseWithWarning("Unknown trajectroy mode selected!");
    }

    template <class Step>
    void save(const QString& file, const ResultSnapshot<Step>& result, const char* kind, const QString& activity)
    {
        // Refused before replaceFile() is called, so a file of that name is left alone when there
        // is nothing to write.
        if (result.steps.empty())
            return refuseWithWarning(QString("There are not %1 trajectory points available for export.").arg(kind));
        // Tells the two failures apart: it turns true only once replaceFile() has called write. If
        // it is still false, the message speaks of opening, otherwise of writing.
        bool wasOpened = false;
        const auto write = [&](QIODevice& device) {
            wasOpened = true;
            updateText(activity);
            return writePointFile(device, result, [this](int percent) { updateProcessed(percent); });
        };
        if (zeb::io::replaceFile(file, write))
            zeb::log::tellSaved(file);
        else
            refuseWithWarning(wasOpened ? QObject::tr("The file %1 could not be written").arg(file)
                                        : QString("Couldn't open file '%1' for writting").arg(file));
    }
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<ExportPoints>();

} // namespace

} // namespace zeb::commands::trajectory
