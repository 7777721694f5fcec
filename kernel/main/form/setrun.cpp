/*
 * Offers the command processor a callback that confirms the entered parameters and only then
 * selects their set in the command.
 */
#include "kernel/main/form/setrun.h"

#include "kernel/main/command/command.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"

namespace zeb::main {

bool runWithSet(Command* command, ParameterSet& set, int mode)
{
    const auto fill = [&] {
        // Returning here leaves the command's selected set as it was.
        if (!set.parametersConfirmed())
            return false;
        command->setSelectedID(set.getID());
        return true;
    };
    return Overseer::getCommandProcessor()->fillAndProcess(command, mode, true, fill);
}

} // namespace zeb::main
