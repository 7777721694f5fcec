#include "kernel/main/setrun.h"

#include "kernel/main/command.h"
#include "kernel/main/commandprocessor.h"
#include "kernel/main/overseer.h"

namespace zeb::main {

void runWithSet(Command* command, const ParameterSet& set, const QStringList& texts, int mode)
{
    ParameterSet(set).setTexts(texts);
    command->setSelectedID(set.getID());
    Overseer::getCommandProcessor()->processCommand(command, mode, true);
}

} // namespace zeb::main
