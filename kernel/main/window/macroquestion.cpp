/*
 * Lets the user save the macro being recorded. mayMacroGo asks whether to do so and relies on
 * saveMacro, which asks for a file and runs the stopmacro command with it.
 */
#include "kernel/main/window/macroquestion.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/running/macrorecorder.h"

#include <QMessageBox>

namespace zeb::main {

bool saveMacro()
{
    const QString path = zeb::util::ZFileDialog(QFileDialog::AcceptSave, QObject::tr("Save Macro"), {}).askForFile();
    // Without a chosen file no command runs, and the recording goes on.
    return !path.isEmpty() && CommandStep().run(QString("stopmacro(%1)").arg(zeb::util::quoteArgument(path)));
}

bool mayMacroGo()
{
    const MacroRecorder& recorder = *Overseer::getCommandProcessor()->getMacroRecorder();
    if (!recorder.isRecording() || recorder.getLines().isEmpty())
        return true;
    const int answer = QMessageBox::question(
        nullptr, QObject::tr("Quit Application"), QObject::tr("A macro is being recorded. Save it?"),
        QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, QMessageBox::Save);
    // Save lets the program end only if saveMacro succeeds, so leaving the file dialog without a
    // file counts like Cancel.
    return answer == QMessageBox::Discard || (answer == QMessageBox::Save && saveMacro());
}

} // namespace zeb::main
