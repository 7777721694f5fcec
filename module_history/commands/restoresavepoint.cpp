/*
 * Restores a savepoint, whole or for chosen types, by firing events whose listeners do the work.
 * mayStart() works on the raw argument text and asks the user when something would be lost.
 * execute() reads the parameters, stops calculations, and fires SAVEPOINT_RESTORE and then
 * SAVEPOINT_RESTORED. Each of the two looks the savepoint up by name for itself, so one that has
 * gone in between is noticed by the run.
 */
#include "module_history/commands/restoresavepoint.h"

#include "kernel/gui/confirm.h"
#include "kernel/log/logger.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/running/calculationevents.h"
#include "module_history/historyevents.h"
#include "module_history/historyhandler.h"

#include <QScopeGuard>
#include <QSet>

#include <algorithm>

using namespace zeb::main;
using zeb::history::HistoryHandler;
using zeb::history::SavepointPtr;
using zeb::log::Logger;

namespace zeb::commands::history {

namespace {

constexpr char Name[] = "restoresavepoint";

const bool isRegistered = getFactory()->registerPrimaryCommand([]() -> Command* { return new RestoreSavepoint; });

/// Null for none, which stands for all, as listeners of the events expect it.
const QSet<QString>* orAll(const QSet<QString>& types)
{
    return types.isEmpty() ? nullptr : &types;
}

QStringList readList(const QString& argument)
{
    // Text that cannot be read as a list gives an empty one. The value is copied before
    // deleteValue() is called on the parameter.
    QStringList texts;
    Parameter<QStringList> list{QString(), QString()};
    if (list.castString(argument) && list.hasValue())
        texts = *list.getValue<QStringList>();
    list.deleteValue();
    return texts;
}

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
    // Without types the text is restoresavepoint(A), which fits the first parameter set; with x
    // and y it is restoresavepoint(A,[x,y]), which fits the second. The name is not quoted here,
    // that is up to the caller.
    return types.isEmpty() ? QString("%1(%2)").arg(Name, name)
                           : QString("%1(%2,[%3])").arg(Name, name, types.join(','));
}

bool RestoreSavepoint::mayStart(const QString& arguments)
{
    // The arguments are still plain text here, so the name has to be unquoted by hand before the
    // lookup.
    const std::vector<QString> texts = zeb::util::ParameterStringAnalyzer::findParameters(arguments);
    HistoryHandler* const handler = HistoryHandler::getInstance();
    const SavepointPtr savepoint =
        texts.empty() ? nullptr : handler->getSavepoint(zeb::util::ParameterStringAnalyzer::unquote(texts[0]));
    // The run says so, and leaves everything as it is.
    if (!savepoint)
        return true;
    const QStringList types = handler->completeTypes(texts.size() > 1 ? readList(texts[1]) : QStringList());
    const QSet<QString> chosen(types.begin(), types.end());
    // The question points into the set, which therefore has to live until the event is over. Its
    // losses are read only after the event has been fired.
    const zeb::events::SavepointQuestion question(orAll(chosen), savepoint.get());
    EventManager::fireEvent(question);
    QStringList losses = question.losses;
    if (isCalculating())
        losses << QObject::tr("the calculation that is running");
    if (losses.isEmpty())
        return true;
    // Another savepoint may hold them.
    const QString text = QObject::tr("The savepoint takes the place of:\n%1\n\nDo you want to go on?");
    return zeb::gui::confirm(nullptr, QObject::tr("Restore Savepoint"), text.arg(losses.join('\n')));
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

    const SavepointPtr savepoint = HistoryHandler::getInstance()->getSavepoint(name);
    if (!savepoint) {
        Logger::log(2000, "The savepoint with name '%s' does not exists.", qPrintable(name));
        return;
    }
    // Refused only when every type asked for is missing: with x and y wanted and data for y alone,
    // the run goes on. This looks at the types as they were given, before completeTypes() gets to
    // change the list.
    const auto isMissing = [&](const QString& type) { return savepoint->getData(type).isEmpty(); };
    if (!types.isEmpty() && std::all_of(types.begin(), types.end(), isMissing))
        return refuse(QObject::tr("The savepoint '%1' holds nothing of type '%2'").arg(name, types.join(", ")));
    types = HistoryHandler::getInstance()->completeTypes(types);
    // Made before the first event and destroyed after the guard below, so it is in place during
    // both events.
    const CalculationBarrier barrier(CalculationBarrier::Stop);
    const QSet<QString> chosen(types.begin(), types.end());
    const QSet<QString>* const restored = orAll(chosen);
    // Runs on leaving the method, also when a listener of SAVEPOINT_RESTORE throws, so that the
    // first event is always followed by the second. It uses the chosen types and the savepoint, so
    // it has to be declared after them.
    const auto atEnd = qScopeGuard([&] { fire(zeb::events::SAVEPOINT_RESTORED, restored, savepoint.get()); });
    fire(zeb::events::SAVEPOINT_RESTORE, restored, savepoint.get());
    Logger::log(3000, "Savepoint '%s' loaded", qPrintable(name));
}

} // namespace zeb::commands::history
