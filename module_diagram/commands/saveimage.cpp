/*
 * Exports a report as an image inside a command of its own, with a progress window that can stop
 * it. saveImage() wraps the form, path and resolution in a new SaveImage and gives it to the
 * command processor. During execute() the export reports percentages to a callback, whose answer
 * of false tells it that the run was aborted.
 */
#include "module_diagram/commands/saveimage.h"

#include "kernel/gui/zprogressdialog.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuser.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_diagram/report/formexport.h"

using namespace zeb::main;
using zeb::diagram::report::Form;
using zeb::util::ZPointer;
using zeb::util::ZProgressDialog;

namespace zeb::commands::diagram {

namespace {

constexpr Refuser refuse("commands/saveimage");

/// For one run.
class SaveImage : public Command
{
public:
    SaveImage(const ZPointer<Form>& form, const QString& path, int dpi)
        : Command(new CommandDescriptor(QObject::tr("Saves a report as an image"), "savereportimage"))
        , m_Form(form)
        , m_Path(path)
        , m_Dpi(dpi)
    {
        m_Abortable = true;
        m_MustFinish = true;
    }

    void execute() override
    {
        ZProgressDialog progress(QObject::tr("Saving image"), true);
        QObject::connect(&progress, &ZProgressDialog::canceled, [this] { abort(); });
        const auto goOn = [&](int percent) {
            // The exchange stores the new value and yields the old one, so for 0, 0, 1 the window
            // is updated twice. The abort check below still runs at every call.
            if (percent != std::exchange(m_Percent, percent)) {
                progress.setValue(percent);
                updateProcessed(percent);
            }
            return !isAborted();
        };
        // Both conditions count: an export that finished despite a late cancel is not reported as
        // unsaved.
        if (!exportImage(*m_Form, m_Path, m_Dpi, goOn) && isAborted())
            refuse(3000, QObject::tr("The image was not saved"));
    }

private:
    const ZPointer<Form> m_Form;
    const QString m_Path;
    const int m_Dpi;
    int m_Percent = -1;
};

} // namespace

void saveImage(const ZPointer<Form>& form, const QString& path, int dpi)
{
    Overseer::getCommandProcessor()->processCommand(new SaveImage(form, path, dpi), Command::Own);
}

} // namespace zeb::commands::diagram
