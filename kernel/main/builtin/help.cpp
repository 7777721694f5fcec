/*
 * Prints help to the output console, drawn from what the commands of the modules tell about
 * themselves. Without a name it lists the commands; with one it prints that command's parameter
 * sets, and for each parameter the description and, where there are any, the default and the
 * choices. An unknown name is refused. Nothing is kept between calls, so the output follows the
 * modules as they are at that moment.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"

namespace zeb::commands {

using namespace zeb::main;

namespace {

void print(const QString& line)
{
    Overseer::getOutputConsole()->appendText(line);
}

void listCommands()
{
    // Sorts by name. Where a name occurs twice the first description stays, since emplace() does
    // not replace an entry.
    std::map<QString, QString> descriptions;
    int width = 0;
    for (const Module* const module : ModuleManager::getModules()) {
        for (const auto& command : module->getCommands()) {
            // simplified() turns line breaks into blanks, so that each command takes one line.
            descriptions.emplace(command->getName(), command->getDescription().simplified());
            width = std::max(width, command->getName().size());
        }
    }
    // Needs the final width, hence the second pass. If "startmacro" is the longest name, width is
    // 10 and "exit" is padded to 12 characters, that is with eight blanks.
    for (const auto& [name, description] : descriptions)
        print(name.leftJustified(width + 2) + description);
    print(QObject::tr("help(name) tells the parameters of a command."));
}

void describe(const AbstractParameter& parameter)
{
    print(QString("    %1: %2").arg(parameter.getParameterName(), parameter.getParameterDescription().simplified()));
    if (const QString text = parameter.getDefaultParameterForDefaultGUI(); !text.isEmpty())
        print("      " + QObject::tr("default: %1").arg(text));
    // A parameter may have no factory, and a factory may have no choices; both end in an empty
    // list, and no line is printed.
    const ParameterPanelFactory* const editors = parameter.getParameterPanelFactory();
    if (const QStringList choices = editors ? editors->getChoices() : QStringList(); !choices.isEmpty())
        print("      " + QObject::tr("choices: %1").arg(choices.join("; ")));
}

// Writes each parameter set as a call, with its name behind it if it has one. For "help" itself
// that gives "help() - All commands" and "help(name) - One command".
void describe(Command& command)
{
    print(QString("%1: %2").arg(command.getName(), command.getDescription().simplified()));
    if (command.getParameterSets().empty())
        print("  " + QObject::tr("It has no parameters."));
    for (const ParameterSet& set : command.getParameterSets()) {
        QStringList names;
        for (const AbstractParameter* parameter : set.getParameterList())
            names.append(parameter->getParameterName());
        const QString call = QString("  %1(%2)").arg(command.getName(), names.join(", "));
        print(set.getParameterSetName().isEmpty() ? call : call + " - " + set.getParameterSetName());
        for (const AbstractParameter* parameter : set.getParameterList())
            describe(*parameter);
    }
}

class Help : public Command
{
public:
    Help()
        : Command(new CommandDescriptor(QObject::tr("Lists all commands, or tells the parameters of one"), "help"))
    {
        m_ExecutionMode = Application;
        getParameterSets().emplace_back(0, QObject::tr("All commands"));
        // emplace_back() returns the set inside the list, so the parameter is added to that one
        // and not to a copy.
        getParameterSets()
            .emplace_back(1, QObject::tr("One command"))
            .addParameter(new Parameter<QString>("name", QObject::tr("The name of a command")));
    }

    void execute() override
    {
        QString name;
        // A name that is given but empty is treated like none.
        if (!readParameter(getSelectedParameterSet(), 0, name) || name.isEmpty())
            return listCommands();
        if (Command* const command = ModuleManager::getCommand(name))
            return describe(*command);
        refuse(QObject::tr("There is no command '%1'. \"help\" lists all commands.").arg(name));
    }
};

const bool isRegistered = HostFactory::registerCommand<Help>();

} // namespace

} // namespace zeb::commands
