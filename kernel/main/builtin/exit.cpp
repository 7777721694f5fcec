/*
 * Registers the command "exit", in the File menu and on Ctrl+Q, which asks the main window to
 * close instead of ending the process itself.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/macrorecorder.h"

namespace zeb::commands {

using namespace zeb::main;

namespace {

class Exit : public Command, public Unrecorded
{
public:
    Exit()
        : Command(new CommandDescriptor(QObject::tr("Closes the program"), "exit"),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("File"), 100, "exit",
                                           QObject::tr("Exit"), new QIcon(":/image/exit.png")))
    {
        m_ExecutionMode = Application;
        CommandGUIDescriptor* const entry = getCommandGUIDescriptors().front();
        entry->setShortcut(QKeySequence("Ctrl+Q"));
        entry->getQAction()->setToolTip(getDescription());
    }

    // close() sends the window a close event, which it may ignore, so the program can still be
    // running after this command.
    void execute() override { Overseer::getMainWindow()->close(); }
};

const bool isRegistered = HostFactory::registerCommand<Exit>();

} // namespace

} // namespace zeb::commands
