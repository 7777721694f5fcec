/*
 * Decides whether the current scene may be given up, and finds a file when it has to be saved
 * first. maySceneGo asks the other open work through an event, then the user through a message
 * box, and lets the success of a save command be the last word. The dialogs are shown through
 * runOnApplicationThread and leave their results in captured locals, so this code relies on that
 * call returning only after the lambda has run.
 */
#include "module_project/gui/questions.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_project/commands/save.h"
#include "module_project/partlyloadedfile.h"
#include "module_project/projectevents.h"
#include "module_project/projectfile.h"
#include "module_project/unsavedchanges.h"

using zeb::commands::project::Save;

namespace zeb::project {

namespace {

QString showFileDialog()
{
    return zeb::util::ZFileDialog(QFileDialog::AcceptSave, QObject::tr("Save Project"),
                                  {QObject::tr("ZEB Project (*.zebproject)")}, DirectorySetting)
        .askForFile();
}

bool saveBeforeSceneGoes(const QString& command)
{
    const zeb::main::CalculationBarrier barrier(zeb::main::CalculationBarrier::Stop);
    const bool isSaved = zeb::main::CommandStep().run(command);
    // The answer is an action of the user.
    if (isSaved)
        zeb::main::Overseer::getCommandProcessor()->getMacroRecorder()->add(command);
    return isSaved;
}

} // namespace

QString askForFile()
{
    QString file;
    zeb::util::runOnApplicationThread([&file] {
        // A refused name brings the warning and then the dialog again.
        while (isPartlyLoadedFile(file = showFileDialog()))
            QMessageBox::warning(nullptr, QObject::tr("Save Project"), explainPartlyLoadedFile());
    });
    return file;
}

bool mayOpenWorkGo()
{
    // Nobody has typed anything in a batch run, and nobody would answer.
    if (zeb::main::Overseer::isBatchMode())
        return true;
    // Stays true when no listener objects; one that does writes false through the pointer.
    bool mayGo = true;
    zeb::util::runOnApplicationThread([&mayGo] { zeb::main::fire(zeb::events::PROJECT_LEAVING, &mayGo); });
    return mayGo;
}

bool maySceneGo(const SaveQuestion& question)
{
    if (!mayOpenWorkGo())
        return false;
    if (!hasUnsavedChanges())
        return true;
    int answer = QMessageBox::NoButton;
    zeb::util::runOnApplicationThread([&] {
        answer =
            QMessageBox::question(nullptr, question.title, question.text, question.buttons, question.defaultButton);
    });
    // Yes and Discard go on without saving; any other answer but Save keeps the scene.
    if (answer != QMessageBox::Save)
        return answer == QMessageBox::Yes || answer == QMessageBox::Discard;

    if (question.savesToCurrentFile)
        return saveBeforeSceneGoes(Save::CommandName);
    const QString file = askForFile();
    // An empty name means that the user backed out, so the scene stays, as it does when the save
    // fails.
    return !file.isEmpty() && saveBeforeSceneGoes(Save::commandFor(file));
}

} // namespace zeb::project
