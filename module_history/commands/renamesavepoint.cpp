/*
 * Gives a savepoint another name, and can tell apart several that share one. The first parameter
 * set means the oldest savepoint of the name, the second adds a number that counts from the
 * oldest. getCommandString() works that number out and execute() resolves it, both through
 * findSavepoints(), so the two agree as long as the list stays the same in between.
 */
#include "module_history/commands/renamesavepoint.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_history/historyhandler.h"

using namespace zeb::main;
using zeb::history::HistoryHandler;
using zeb::history::Savepoint;
using zeb::history::SavepointPtr;

namespace zeb::commands::history {

namespace {

constexpr char Name[] = "renamesavepoint";

const bool isRegistered = getFactory()->registerPrimaryCommand([]() -> Command* { return new RenameSavepoint; });

/// From the oldest on.
std::vector<SavepointPtr> findSavepoints(const QString& name)
{
    std::vector<SavepointPtr> found;
    for (const SavepointPtr& savepoint : HistoryHandler::getInstance()->getSavepoints())
        if (savepoint->getName() == name)
            found.push_back(savepoint);
    return found;
}

} // namespace

RenameSavepoint::RenameSavepoint()
    : Command(new CommandDescriptor("Gives a savepoint another name", Name))
{
    // Whoever renames a savepoint to restore it next finds it then.
    m_ExecutionMode = Application;
    const auto addNames = [](ParameterSet& set) {
        set.addParameter(new Parameter<QString>("name", "Name of the savepoint"));
        set.addParameter(new Parameter<QString>("new name", "The name that it gets"));
    };
    ParameterSet oldest(0, QString());
    addNames(oldest);
    ParameterSet numbered(1, QString());
    addNames(numbered);
    numbered.addParameter(
        new Parameter<int>("number", "Which savepoint of that name, when there are several: 1 is the oldest"));
    getParameterSets() = {oldest, numbered};
}

QString RenameSavepoint::getCommandString(const Savepoint& savepoint, const QString& newName)
{
    // Compared by address, since the name is what the namesakes share. With savepoints A, B, A the
    // last one is second among the namesakes and gets number 2; the first gets 1, which is left
    // out of the text. One that is not in the list gets a number past the end, which execute()
    // refuses.
    const std::vector<SavepointPtr> namesakes = findSavepoints(savepoint.getName());
    const auto place = std::find_if(namesakes.begin(), namesakes.end(),
                                    [&savepoint](const SavepointPtr& other) { return other.get() == &savepoint; });
    const auto number = place - namesakes.begin() + 1;
    const QString names = zeb::util::quoteArgument(savepoint.getName()) + ',' + zeb::util::quoteArgument(newName);
    return number == 1 ? QString(Name) + '(' + names + ')'
                       : QString(Name) + '(' + names + ',' + QString::number(number) + ')';
}

void RenameSavepoint::execute()
{
    const ParameterSet* const set = getSelectedParameterSet();
    QString name;
    QString newName;
    int number = 1;
    // Only the second set, with ID 1, has a parameter at index 2; otherwise number stays 1.
    if (!readParameters(set, name, newName) || (getSelectedID() == 1 && !readParameter(set, 2, number)))
        return refuse(QObject::tr("Parameter failure"));
    // Trimming serves the test alone: a name with blanks around it is passed on with them.
    if (newName.trimmed().isEmpty())
        return refuse(QObject::tr("The savepoint '%1' keeps its name: the new one is empty").arg(name));
    const std::vector<SavepointPtr> found = findSavepoints(name);
    // The number counts from 1 and the vector from 0, so 0 has to be kept out as well as a number
    // beyond the last namesake.
    if (number < 1 || static_cast<std::size_t>(number) > found.size())
        return refuse(QObject::tr("There is no such savepoint: '%1'").arg(name));
    HistoryHandler::getInstance()->renameSavepoint(*found[number - 1], newName);
}

} // namespace zeb::commands::history
