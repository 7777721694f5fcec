/*
 * Registers a command that runs the commands in a text file. The menu entry asks for the file and
 * then issues the same command string that could be given by hand, so both ways end in execute().
 * That reads the whole file first, notes its canonical path to notice a script that runs itself,
 * and passes the lines in turn to one CommandStep. An abort goes to the command as well as to that
 * step.
 */
#include "kernel/exception.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/problemcount.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandstep.h"

#include <QFile>
#include <QScopeGuard>

namespace zeb::commands {

using namespace zeb::main;
using zeb::log::warn;

namespace {

QStringList readLines(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Exception(QObject::tr("The script %1 cannot be read: %2").arg(path, file.errorString()));
    // The file is opened without text mode, so lines that end in "\r\n" keep their "\r" here; the
    // trimming in runLines() removes it.
    return QString::fromUtf8(file.readAll()).split('\n');
}

void askForScript(QAction*, CommandGUIDescriptor*)
{
    const QString path = zeb::util::ZFileDialog(QFileDialog::AcceptOpen, QObject::tr("Run Script"), {}).askForFile();
    if (!path.isEmpty())
        Overseer::executeNativeCommand(QString("executescript(%1)").arg(zeb::util::quoteArgument(path)));
}

/// Runs the command strings in a file, one after the other. Empty lines and lines that begin with
/// "#" are skipped; a command that does not do its work ends the script.
class ExecuteScript : public Command
{
public:
    ExecuteScript()
        : Command(new CommandDescriptor(QObject::tr("Runs the commands in a file"), "executescript"),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("File"), 50, "executescript",
                                           QObject::tr("Run script …"), new QIcon(":/image/executescript.png")))
    {
        m_Abortable = true;
        ParameterSet set(0, QObject::tr("Script"));
        set.addParameter(
            new Parameter<QString>(QObject::tr("File"), QObject::tr("Text with one command in each line")));
        getParameterSets().push_back(set);

        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        entry->getQAction()->setToolTip(getDescription());
        entry->setGUIOpenFunction(&askForScript);
    }

    void abort() override
    {
        Command::abort();
        // Comes second so that runLines() finds isAborted() true when the step returns early. In
        // the other order it could take the abort for a failed line and throw.
        m_Step.abort();
    }

    void execute() override
    {
        const QString path = mp_SelectedParameterSet->getParameterList().front()->toString();
        const QStringList lines = readLines(path);
        // Resolves links and "..", so that a file is recognised under another name. The result
        // would be empty for a file that does not exist, but readLines() has thrown by then.
        const QString file = QFileInfo(path).canonicalFilePath();
        if (m_OpenFiles.contains(file))
            throw Exception(QObject::tr("The script %1 runs itself.").arg(path));
        m_OpenFiles.append(file);
        // Also runs when a line throws; otherwise the file would stay in the list and be refused
        // at the next start. It is set up only after the append, so the exception above removes no
        // entry of an outer script.
        const auto close = qScopeGuard([this] { m_OpenFiles.removeLast(); });
        runLines(lines, QFileInfo(path).fileName());
    }

private:
    void runLines(const QStringList& lines, const QString& script)
    {
        for (int i = 0; i < lines.size() && !isAborted(); ++i) {
            const QString line = lines[i].trimmed();
            if (line.isEmpty() || line.startsWith('#'))
                continue;
            updateText(line);
            // Skipped lines count in the total: of four lines, the third gives 100 * 2 / 4 = 50.
            // The value tells what is done before this line, so it stays below 100.
            updateProcessed(100 * i / lines.size());
            // Made anew for each line, so that the warning below does not blame a line for the
            // problems of an earlier one.
            const ProblemCount problems;
            // A step that fails because of an abort does not throw; the loop condition then ends
            // the script quietly.
            if (!m_Step.run(line) && !isAborted())
                throw Exception(
                    QObject::tr("The script ends in line %1 of %2: %3").arg(QString::number(i + 1), script, line));
            // A refusal does not tell by itself what it is about.
            if (problems.get() > 0)
                warn(QObject::tr("That was line %1 of %2: %3").arg(QString::number(i + 1), script, line));
        }
    }

    CommandStep m_Step;
    /// The present script, after those that it was started from.
    QStringList m_OpenFiles;
};

const bool isRegistered = HostFactory::registerCommand<ExecuteScript>();

} // namespace

} // namespace zeb::commands
