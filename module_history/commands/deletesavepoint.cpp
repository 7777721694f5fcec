/*
 * Removes the savepoint of a given name on command. A static initialiser registers the command
 * with the factory, and the constructor declares its one parameter. execute() reads that parameter
 * by its index 0 and leaves the removal to HistoryHandler, whose answer decides which message is
 * logged.
 */
#include "module_history/commands/deletesavepoint.h"

#include "kernel/log/logger.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_history/historyhandler.h"

using zeb::log::Logger;
using namespace zeb::main;

namespace zeb::commands::history {

namespace {

constexpr char Name[] = "deletesavepoint";

const bool isRegistered = getFactory()->registerPrimaryCommand([]() -> Command* { return new DeleteSavepoint; });

} // namespace

DeleteSavepoint::DeleteSavepoint()
    : Command(new CommandDescriptor("Deletes a savepoint", Name))
{
    m_ExecutionMode = Own;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<QString>("name", "Name of the savepoint to delete"));
    getParameterSets() = {set};
}

QString DeleteSavepoint::getCommandString(const QString& name)
{
    // The name goes in as it is, so callers quote it first. Both places are filled in one pass, so
    // a "%1" within the name stays as it is.
    return QString("%1(%2)").arg(Name, name);
}

void DeleteSavepoint::execute()
{
    QString name;
    if (!readParameter(getSelectedParameterSet(), 0, name)) {
        Logger::log(2000, "Parameter failure!");
        return;
    }
    updateText("Deleteting savepoint.");
    updateProcessed(-1);
    if (zeb::history::HistoryHandler::getInstance()->deleteSavepoint(name))
        Logger::log(3000, "Savepoint '%s' deleted", qPrintable(name));
    else
        Logger::log(2000, "The savepoint with name '%s' does not exists.", qPrintable(name));
}

} // namespace zeb::commands::history
