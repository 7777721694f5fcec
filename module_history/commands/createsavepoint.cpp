/*
 * Implements the command that saves the state of chosen types as one savepoint. The constructor
 * describes two forms, with and without a name, and getCommandString() writes either of them as
 * text. execute() reads the selected form, checks the types, lets the handler complete the list,
 * and then has each type's function write into a new savepoint, which reaches the handler only if
 * it holds data.
 */
#include "module_history/commands/createsavepoint.h"

#include "kernel/log/logger.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "module_history/historyhandler.h"

using namespace zeb::main;
using zeb::history::HistoryHandler;
using zeb::log::Logger;

namespace zeb::commands::history {

namespace {

constexpr char Name[] = "createsavepoint";

// The initializer is run for its effect: it registers the command when the static objects of this
// unit are set up.
const bool isRegistered = getFactory()->registerPrimaryCommand([]() -> Command* { return new CreateSavepoint; });

} // namespace

CreateSavepoint::CreateSavepoint()
    : Command(new CommandDescriptor("Creates a new savepoint", Name))
{
    m_ExecutionMode = Own;
    const auto types = [] { return new Parameter<QStringList>("typeNames", "noDesc"); };
    // The numbers 0 and 1 and the order of the parameters are what execute() relies on: the types
    // are at index 0 without a name and at index 1 after one.
    ParameterSet unnamed(0, QString());
    unnamed.addParameter(types());
    ParameterSet named(1, QString());
    named.addParameter(new Parameter<QString>("name", "noDesc"));
    named.addParameter(types());
    getParameterSets() = {unnamed, named};
}

QString CreateSavepoint::getCommandString(const QString& name, const QStringList& typeNames)
{
    QStringList types = typeNames;
    // An empty list stands for all registered types here, whereas execute() refuses one.
    if (types.isEmpty())
        for (const auto& [typeName, type] : HistoryHandler::getInstance()->getRegisteredTypes())
            types << typeName;
    const QString list = types.join(',');
    // Types a and b give createsavepoint([a,b]), or createsavepoint(x,[a,b]) with the name x. One
    // arg() call fills all places at once, so a %1 inside a name is left alone.
    return name.isEmpty() ? QString("%1([%2])").arg(Name, list) : QString("%1(%2,[%3])").arg(Name, name, list);
}

void CreateSavepoint::execute()
{
    const ParameterSet* const set = getSelectedParameterSet();
    QString name;
    QStringList typeNames;
    const bool named = getSelectedID() == 1;
    if ((named && !readParameter(set, 0, name)) || !readParameter(set, named ? 1 : 0, typeNames)) {
        Logger::log(2000, "Parameter failure!");
        return;
    }
    if (typeNames.isEmpty()) {
        Logger::log(2000, "Savepoint was not created, because nothing was selected.");
        return;
    }
    updateText("Creating new savepoint.");
    updateProcessed(-1);

    HistoryHandler* const handler = HistoryHandler::getInstance();
    const HistoryHandler::Types registered = handler->getRegisteredTypes();
    // All names are checked before anything is saved, so one unknown type stops the command
    // without a partial savepoint.
    for (const QString& typeName : typeNames) {
        if (registered.count(typeName) == 0) {
            Logger::log(2000, "Type %s is not registered!", qPrintable(typeName));
            return;
        }
    }

    // The completed list is not checked again, so whatever is added must be registered too, or
    // at() below throws.
    typeNames = handler->completeTypes(typeNames);
    // Held until the function returns, and so during the saving as well as while the savepoint is
    // added.
    const CalculationBarrier barrier(CalculationBarrier::Await);
    // The program has ended meanwhile, and nobody can restore the savepoint any more.
    if (isAborted())
        return;
    const zeb::history::SavepointPtr savepoint(new zeb::history::Savepoint(name));
    for (int i = 0; i < typeNames.size(); ++i) {
        const HistoryHandler::Type& type = *registered.at(typeNames[i]);
        updateText("Saving " + type.getName());
        (*type.getFunction())(savepoint.get());
        // The index counts from 0, so with 4 types the steps are 0, 25, 50 and 75.
        updateProcessed(static_cast<int>(static_cast<float>(i) / static_cast<float>(typeNames.size()) * 100.0f));
    }
    if (savepoint->getCount() == 0)
        return refuse(4000, "Savepoint does not contain any data - ignoring.");
    handler->addSavepoint(savepoint);
}

} // namespace zeb::commands::history
