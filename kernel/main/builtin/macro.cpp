/*
 * Registers the commands that start the recording of a macro and that save it. The recorder of the
 * command processor holds the state and the lines; the commands change it and then fire
 * MACRO_STARTED or MACRO_STOPPED. On these events the common base class greys or frees the menu
 * entries, and StartMacro shows or hides a notice in the status bar. The recorder has to change
 * before the event is fired, because the base class asks the recorder and not the event.
 */
#include "kernel/events/globalevents.h"
#include "kernel/exception.h"
#include "kernel/io/replacementfile.h"
#include "kernel/log/tellsaved.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/window/macroquestion.h"

#include <QLabel>
#include <QStatusBar>

namespace zeb::commands {

using namespace zeb::main;

namespace {

void fail(const QString& message)
{
    throw Exception(message);
}

/// Begins or ends the recording, and is no part of what is recorded. Its entry is greyed at the wrong time.
class MacroCommand : public Command
{
protected:
    MacroCommand(const char* name, const QString& description, int position, const QString& title, const char* icon,
                 bool endsRecording)
        : Command(new CommandDescriptor(description, name),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Edit"), position, name, title,
                                           new QIcon(icon)))
        , m_EndsRecording(endsRecording)
    {
        m_ExecutionMode = Application;
        m_Internal = true;
        listen(this, zeb::events::MACRO_STARTED, &MacroCommand::followRecorder);
        listen(this, zeb::events::MACRO_STOPPED, &MacroCommand::followRecorder);
        // Sets the entry for the state at the start, for which no event comes. The event is not
        // looked at, so null will do.
        followRecorder(nullptr);
    }

private:
    void followRecorder(const Event*)
    {
        // While nothing is recorded, isRecording() is false: StartMacro compares false with false
        // and stays enabled, StopMacro compares false with true and is disabled. During a
        // recording it is the other way round.
        disableCommand(Overseer::getCommandProcessor()->isRecording() != m_EndsRecording);
    }

    const bool m_EndsRecording;
};

class StartMacro : public MacroCommand
{
public:
    StartMacro()
        : MacroCommand("startmacro", QObject::tr("Records the commands from now on"), 20, QObject::tr("Record macro"),
                       ":/image/startmacro.png", false)
        , mp_Notice(new QLabel(QObject::tr("Recording a macro")))
    {
        mp_Notice->setStyleSheet("color: #bf3030");
        mp_Notice->setMargin(2);
        // The status bar becomes the parent of the label and deletes it, so this class must not.
        Overseer::getMainWindow()->statusBar()->addPermanentWidget(mp_Notice);
        mp_Notice->hide();
        listen(this, zeb::events::MACRO_STARTED, &StartMacro::showNotice);
        listen(this, zeb::events::MACRO_STOPPED, &StartMacro::showNotice);
    }

    void execute() override
    {
        // The greyed entry alone does not prevent this, since a command can also be started by its
        // name.
        if (Overseer::getCommandProcessor()->isRecording())
            fail(QObject::tr("A macro is being recorded already."));
        Overseer::getCommandProcessor()->getMacroRecorder()->start();
        fire(zeb::events::MACRO_STARTED);
    }

private:
    void showNotice(const Event* event)
    {
        const bool isRecording = event->getID() == zeb::events::MACRO_STARTED;
        // Widgets may be touched only in the application's thread, and the event can come on
        // another one. Label and state are captured as copies, so that the posted function needs
        // neither the event nor this call.
        zeb::util::postToApplicationThread([notice = mp_Notice, isRecording] { notice->setVisible(isRecording); });
    }

    QLabel* mp_Notice;
};

void writeLines(const QString& path, const QStringList& lines)
{
    // The last line gets a line break too: "a" and "b" become "a\nb\n". Without any lines the file
    // is left empty instead of holding one blank line.
    const QByteArray text = lines.isEmpty() ? QByteArray() : (lines.join('\n') + '\n').toUtf8();
    // write() returns the number of bytes written, or -1 on an error, so a partly written text
    // counts as a failure too.
    if (!zeb::io::replaceFile(path, [&text](QIODevice& file) { return file.write(text) == text.size(); }))
        fail(QObject::tr("The macro cannot be written to %1").arg(path));
}

/// Writes the macro as a script. The recording goes on when that fails.
class StopMacro : public MacroCommand
{
public:
    StopMacro()
        : MacroCommand("stopmacro", QObject::tr("Ends the recording and saves the macro"), 30,
                       QObject::tr("Save macro …"), ":/image/stopmacro.png", true)
    {
        ParameterSet set(0, QObject::tr("Macro"));
        set.addParameter(new Parameter<QString>(QObject::tr("File"), QObject::tr("Gets one command in each line")));
        getParameterSets().push_back(set);
        getCommandGUIDescriptors().front()->setGUIOpenFunction([](QAction*, CommandGUIDescriptor*) { saveMacro(); });
    }

    void execute() override
    {
        MacroRecorder* const recorder = Overseer::getCommandProcessor()->getMacroRecorder();
        if (!recorder->isRecording())
            fail(QObject::tr("No macro is being recorded."));
        const QString path = mp_SelectedParameterSet->getParameterList().front()->toString();
        // Has to come before stop(). When it throws, the rest is skipped: the recorder keeps its
        // lines, no event is fired, and the macro can be saved to another path.
        writeLines(path, recorder->getLines());
        zeb::log::tellSaved(path);
        recorder->stop();
        fire(zeb::events::MACRO_STOPPED);
    }
};

const bool m_StartRegistered = HostFactory::registerCommand<StartMacro>();
const bool m_StopRegistered = HostFactory::registerCommand<StopMacro>();

} // namespace

} // namespace zeb::commands
