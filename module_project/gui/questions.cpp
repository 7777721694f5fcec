#include "module_project/gui/questions.h"

#include "kernel/main/overseer.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/usersettings.h"
#include "kernel/util/workerdelegate.h"
#include "module_project/commands/save.h"
#include "module_project/partlyloadedfile.h"
#include "module_project/projectfile.h"
#include "module_project/unsavedchanges.h"

#include <QFileDialog>

using zeb::commands::project::Save;
using zeb::main::Overseer;

namespace zeb::project {

namespace {

bool mayReplace(const QString& file)
{
    return QMessageBox::question(nullptr, QObject::tr("Save Project"),
                                 QObject::tr("%1 already exists.\nDo you want to replace it?").arg(file)) ==
           QMessageBox::Yes;
}

QString showFileDialog()
{
    QFileDialog dialog(nullptr, QObject::tr("Save Project"),
                       zebSettings()->value(DirectorySetting, Overseer::homeDirPath()).toString(),
                       QObject::tr("ZEB Project (*.zebproject)"));
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setFileMode(QFileDialog::AnyFile);
    dialog.setDefaultSuffix("zebproject");
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return QString();

    const QString chosen = dialog.selectedFiles().first();
    const QString file = withProjectSuffix(chosen);
    // The dialog has only asked about the name that was typed.
    if (file != chosen && QFileInfo::exists(file) && !mayReplace(file))
        return QString();
    const QDir directory = QFileInfo(file).absoluteDir();
    if (directory.exists())
        zeb::main::usersettings::remember(DirectorySetting, directory.absolutePath());
    return file;
}

bool saveBeforeSceneGoes(const QString& command)
{
    const zeb::main::CalculationBarrier barrier(zeb::main::CalculationBarrier::Stop);
    return zeb::main::CommandStep().run(command);
}

} // namespace

QString askForFile()
{
    QString file;
    zeb::util::runOnApplicationThread([&file] {
        while (isPartlyLoadedFile(file = showFileDialog()))
            QMessageBox::warning(nullptr, QObject::tr("Save Project"), explainPartlyLoadedFile());
    });
    return file;
}

bool maySceneGo(const SaveQuestion& question)
{
    if (!hasUnsavedChanges())
        return true;
    int answer = QMessageBox::NoButton;
    zeb::util::runOnApplicationThread([&] {
        answer =
            QMessageBox::question(nullptr, question.title, question.text, question.buttons, question.defaultButton);
    });
    if (answer != QMessageBox::Save)
        return answer == QMessageBox::Yes || answer == QMessageBox::Discard;

    if (question.savesToCurrentFile)
        return saveBeforeSceneGoes(Save::CommandName);
    const QString file = askForFile();
    return !file.isEmpty() && saveBeforeSceneGoes(Save::commandFor(file));
}

} // namespace zeb::project
