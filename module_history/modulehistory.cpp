/*
 * Describes the history module to the kernel and exports it; initializing only reports progress,
 * since the savepoint list is made by the first HistoryHandler::getInstance().
 */
#include "module_history/modulehistory.h"

using namespace zeb::main;

namespace zeb::history {

InformationObject* ModuleHistory::createInformation()
{
    return new InformationObject("Can take savepoints of the program state", "History",
                                 QIcon(":/module_history/image/showsavepoints.png"));
}

void ModuleHistory::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing history module");
}

} // namespace zeb::history

ZEB_MODULE(zeb::history::ModuleHistory)
