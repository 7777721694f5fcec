#include "module_history/modulehistory.h"

#include "kernel/events/eventhandler.h"

using namespace zeb::main;

namespace zeb::history {

InformationObject* ModuleHistory::createInformation()
{
    return new InformationObject("Can take savepoints of the program state", "History",
                                 QIcon(":/module_history/image/showsavepoints.png"), QUrl(), QUrl());
}

ModuleHistory::ModuleHistory(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("History");
}

ModuleHistory::~ModuleHistory()
{
    zeb::events::EventHandler::unregisterEventTypes("History");
}

int ModuleHistory::getInterfaceVersion() const
{
    return 1;
}

void ModuleHistory::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing history module");
}

void ModuleHistory::finalize() {}

} // namespace zeb::history

extern "C" ModuleFactory* getFactory()
{
    return zeb::history::ModuleHistory::ModuleHistoryFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::history::ModuleHistory::ModuleHistoryFactory::recycle();
}
