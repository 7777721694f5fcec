#include "kernel/main/running/simplecommandinterpreter.h"

#include "kernel/log/warn.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/parameter/argumentmatch.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandrun.h"

namespace zeb::main {

namespace {

/// "name", "name()" or "name(argument,…)".
struct ParsedString
{
    explicit ParsedString(const QString& text)
    {
        const int opening = text.indexOf('(');
        name = text.left(opening).trimmed();
        if (opening < 0)
            return;
        const int closing = text.lastIndexOf(')');
        isComplete = closing > opening && text.mid(closing + 1).trimmed().isEmpty();
        const QString inside = text.mid(opening + 1, closing - opening - 1);
        for (const QString& argument : zeb::util::ParameterStringAnalyzer::findParameters(inside))
            arguments.append(argument);
        if (arguments.isEmpty())
            arguments.append("");
    }

    QString name;
    QStringList arguments;
    bool isComplete = true;
};

} // namespace

Command* SimpleCommandInterpreter::interpretCommand(const QString& text, bool& known, bool& refused)
{
    const ParsedString parsed(text);
    Command* command = ModuleManager::getCommand(parsed.name);
    known = command != nullptr;
    refused = false;
    if (!known) {
        zeb::log::warn(QString("Unknown command '%1'").arg(parsed.name));
        return nullptr;
    }
    refused = !parsed.isComplete || !matchArguments(command->getParameterSets(), parsed.arguments);
    if (refused) {
        zeb::log::warn("The command does not take these arguments: " + text);
        return nullptr;
    }
    return new CommandRun(command, parsed.arguments, text.trimmed());
}

} // namespace zeb::main
