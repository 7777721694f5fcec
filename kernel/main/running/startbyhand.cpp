#include "kernel/main/running/startbyhand.h"

#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"

namespace zeb::main {

StartQuestion::~StartQuestion() = default;

bool mayStartByHand(const QString& commandString)
{
    const int opening = commandString.indexOf('(');
    const QString arguments = opening < 0 ? QString() : commandString.mid(opening + 1).section(')', 0, -2);
    Command* const command = ModuleManager::getCommand(commandString.left(opening).trimmed());
    auto* const question = dynamic_cast<StartQuestion*>(command);
    return !question || question->mayStart(arguments);
}

void startByHand(const QString& commandString)
{
    if (mayStartByHand(commandString))
        Overseer::executeNativeCommand(commandString);
}

} // namespace zeb::main
