#include "module_history/commands/restoresavepoint.h"

#include "kernel/log/logger.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "module_history/historyevents.h"
#include "module_history/historyhandler.h"

#include <QScopeGuard>
#include <QSet>

#include <algorithm>

using namespace zeb::main;
using zeb::log::Logger;

namespace zeb::commands::history {

namespace {

constexpr char Name[] = "restoresavepoint";

const bool isRegistered = getFactory()->registerPrimaryCommand([]() -> Command* { return new RestoreSavepoint; });

} // namespace

RestoreSavepoint::RestoreSavepoint()
    : Command(new CommandDescriptor("Restores a savepoint", Name))
{
    m_ExecutionMode = Own;
    const auto name = [] { return new Parameter<QString>("name", "Name of the savepoint to restore"); };
    ParameterSet all(0, QString());
    all.addParameter(name());
    ParameterSet some(1, QString());
    some.addParameter(name());
    some.addParameter(new Parameter<QStringList>("types", "List of types to restore"));
    getParameterSets() = {all, some};
}

QString RestoreSavepoint::getCommandString(const QString& name, const QStringList& types)
{
    return types.isEmpty() ? QString("%1(%2)").arg(Name, name)
                           : QString("%1(%2,[%3])").arg(Name, name, types.join(','));
}

void RestoreSavepoint::execute()
{
    const ParameterSet* const set = getSelectedParameterSet();
    QString name;
    QStringList types;
    if (!readParameter(set, 0, name) || (getSelectedID() == 1 && !readParameter(set, 1, types))) {
        Logger::log(2000, "Parameter failure!");
        return;
    }
    updateText("Restoring savepoint.");
    updateProcessed(-1);

    const zeb::history::SavepointPtr savepoint = zeb::history::HistoryHandler::getInstance()->getSavepoint(name);
    if (!savepoint) {
        Logger::log(2000, "The savepoint with name '%s' does not exists.", qPrintable(name));
        return;
    }
    const auto isMissing = [&](const QString& type) { return savepoint->getData(type).isEmpty(); };
    if (!types.isEmpty() && std::all_of(types.begin(), types.end(), isMissing))
        return refuse(QObject::tr("The savepoint '%1' holds nothing of type '%2'").arg(name, types.join(", ")));
    types = zeb::history::HistoryHandler::getInstance()->completeTypes(types);
    const CalculationBarrier barrier(CalculationBarrier::Stop);
    const QSet<QString> chosen(types.begin(), types.end());
    const QSet<QString>* const restored = chosen.isEmpty() ? nullptr : &chosen;
    const auto atEnd = qScopeGuard([&] { fire(zeb::events::SAVEPOINT_RESTORED, restored, savepoint.get()); });
    fire(zeb::events::SAVEPOINT_RESTORE, restored, savepoint.get());
    Logger::log(3000, "Savepoint '%s' loaded", qPrintable(name));
}

} // namespace zeb::commands::history
