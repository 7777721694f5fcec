#include "kernel/main/module/module.h"

#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"

namespace zeb::main {

Module::Module(InformationObject* information)
    : mp_InformationObject(information)
{
}

Module::~Module() = default;

void Module::registerCommand()
{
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

InformationObject* Module::getInformationObject() const
{
    return mp_InformationObject;
}

const std::vector<std::unique_ptr<Command>>& Module::getCommands() const
{
    return m_Commands;
}

void Module::deleteCommands()
{
    while (!m_Commands.empty())
        m_Commands.pop_back();
}

const std::map<int, std::map<QString, MenuAndToolbarManager::Position>>& Module::getPositions() const
{
    return m_Positions;
}

} // namespace zeb::main
