/*
 * Stores the functions that make a module's commands, and owns the information object, which the
 * module still reads in its destructor.
 */
#include "kernel/main/module/modulefactory.h"

#include "kernel/main/module/informationobject.h"

namespace zeb::main {

ModuleFactory::~ModuleFactory()
{
    delete mp_InformationObject;
}

bool ModuleFactory::registerPrimaryCommand(Command* (*create)())
{
    m_PrimaryCommands.push_back(create);
    return true;
}

const std::vector<Command* (*)()>& ModuleFactory::getPrimaryCommands() const
{
    return m_PrimaryCommands;
}

} // namespace zeb::main
