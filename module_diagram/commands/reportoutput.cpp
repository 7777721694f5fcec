/*
 * Runs the image, PDF and print output of reports as commands with a progress window. saveImage(),
 * savePdf() and print() each pack their texts, a write function and a target path into an Output,
 * and start() hands it to the command processor inside a new ReportOutput. While that runs, the
 * write function calls back with a percentage and learns from the answer whether to go on.
 */
#include "module_diagram/commands/reportoutput.h"

#include "kernel/gui/zprogressdialog.h"
#include "kernel/log/tellsaved.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_diagram/report/formexport.h"

#include <QPrinter>

using namespace zeb::diagram::report;
using namespace zeb::main;
using zeb::util::ZPointer;
using zeb::util::ZProgressDialog;

namespace zeb::commands::diagram {

namespace {

/// What the user is told, and the work itself.
struct Output
{
    QString description, progress, whenStopped;
    std::function<bool(const Progress&)> write;
    /// Empty for paper.
    QString file;
};

/// For one run.
class ReportOutput : public Command
{
public:
    // The base class reads the description before the member takes over the strings, because bases
    // are initialised before members.
    explicit ReportOutput(Output output)
        : Command(new CommandDescriptor(output.description, "reportoutput"))
        , m_Output(std::move(output))
    {
        m_Abortable = true;
        m_MustFinish = true;
    }

    void execute() override
    {
        ZProgressDialog progress(m_Output.progress, true);
        QObject::connect(&progress, &ZProgressDialog::canceled, [this] { abort(); });
        // m_Percent starts at -1, so a first report of 0 is shown. A repeated 0 updates nothing
        // but still asks whether the run was aborted.
        const auto goOn = [&](int percent) {
            if (percent != std::exchange(m_Percent, percent)) {
                progress.setValue(percent);
                updateProcessed(percent);
            }
            return !isAborted();
        };
        if (!m_Output.write(goOn)) {
            // A write that fails without an abort does not get the text for a stopped run.
            if (isAborted())
                refuse(3000, m_Output.whenStopped);
        } else if (!m_Output.file.isEmpty()) {
            zeb::log::tellSaved(m_Output.file);
        }
    }

private:
    const Output m_Output;
    int m_Percent = -1;
};

void start(Output output)
{
    Overseer::getCommandProcessor()->processCommand(new ReportOutput(std::move(output)), Command::Own);
}

} // namespace

void saveImage(const ZPointer<Form>& form, const QString& path, int dpi)
{
    start({QObject::tr("Saves a report as an image"), QObject::tr("Saving image"),
           QObject::tr("The image was not saved"),
           [=](const Progress& goOn) { return exportImage(*form, path, dpi, goOn); }, path});
}

void savePdf(const ZPointer<Form>& form, const QString& path)
{
    start({QObject::tr("Saves a report as a PDF"), QObject::tr("Saving PDF"), QObject::tr("The PDF was not saved"),
           [=](const Progress& goOn) { return exportPdf(*form, path, goOn); }, path});
}

void print(const ZPointer<Form>& form, std::unique_ptr<QPrinter> printer)
{
    // Has to be read before the printer moves into the lambda below.
    const QString file = printer->outputFileName();
    // std::function needs a callable that can be copied, hence the shared_ptr around a printer
    // that arrives as a unique_ptr.
    start({QObject::tr("Prints a report"), QObject::tr("Printing"),
           file.isEmpty() ? QObject::tr("Printing was stopped; pages that were ready may still come out of the printer")
                          : QObject::tr("The PDF was not saved"),
           [form, printer = std::shared_ptr<QPrinter>(std::move(printer))](const Progress& goOn) {
               return printForm(*form, *printer, goOn);
           },
           file});
}

} // namespace zeb::commands::diagram
