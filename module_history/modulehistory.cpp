#include "module_history/modulehistory.h"

#include "kernel/events/eventhandler.h"

using namespace zeb::main;

namespace zeb::history {

ModuleHistory::ModuleHistoryFactory* ModuleHistory::ModuleHistoryFactory::mp_This = nullptr;

ModuleHistory::ModuleHistoryFactory::ModuleHistoryFactory() = default;

ModuleHistory::ModuleHistoryFactory::~ModuleHistoryFactory()
{
    mp_This = nullptr;
}

ModuleHistory::ModuleHistoryFactory* ModuleHistory::ModuleHistoryFactory::getInstance()
{
    if (!mp_This)
        mp_This = new ModuleHistoryFactory;
    return mp_This;
}

void ModuleHistory::ModuleHistoryFactory::recycle()
{
    delete mp_This;
}

/// The icon has to wait until there is an application, so the information is not made earlier.
Module* ModuleHistory::ModuleHistoryFactory::createModule()
{
    if (!mp_InformationObject)
        mp_InformationObject =
            new InformationObject("Can take savepoints of the program state", "History",
                                  QIcon(":/module_history/image/showsavepoints.png"), QUrl(), QUrl());
    return new ModuleHistory(mp_InformationObject);
}

ModuleHistory::ModuleHistory(InformationObject* information)
    : Module(information)
{
    zeb::events::EventHandler::registerEventTypes("History");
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
