/*
 * Carries a module's commands from making to deletion: ModuleManager fills m_CreateFunctions, and
 * only then can registerCommand() make something of them.
 */
#include "kernel/main/module/module.h"

#include "kernel/events/eventhandler.h"
#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"

namespace zeb::main {

Module::Module(InformationObject* information)
    : mp_InformationObject(information)
{
    zeb::events::EventHandler::registerEventTypes(information->getName());
}

Module::~Module()
{
    // Reads the name again, so the information object must outlive the module.
    zeb::events::EventHandler::unregisterEventTypes(mp_InformationObject->getName());
}

void Module::initialize(boost::function<void(QString)>) {}

void Module::finalize() {}

void Module::registerCommand()
{
    // A function that throws or yields null is skipped, and the remaining commands are still made.
    for (Command* (*create)() : m_CreateFunctions)
        if (Command* command = ModuleManager::createCommand(create))
            m_Commands.emplace_back(command);
}

std::list<CommandGUIDescriptor*> Module::getGUIDescriptions()
{
    std::list<CommandGUIDescriptor*> entries;
    for (const auto& command : m_Commands) {
        const auto& ofCommand = command->getCommandGUIDescriptors();
        entries.insert(entries.end(), ofCommand.begin(), ofCommand.end());
    }
    return entries;
}

void Module::deleteCommands()
{
    // Deletes the last command first; clear() would promise no order.
    while (!m_Commands.empty())
        m_Commands.pop_back();
}

} // namespace zeb::main
