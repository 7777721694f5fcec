#pragma once

#include "kernel/main/module/informationobject.h"
#include "kernel/main/window/menuandtoolbarmanager.h"

#include <boost/function.hpp>

#include <map>
#include <memory>
#include <vector>

namespace zeb::main {

class Command;
class CommandGUIDescriptor;

class Module
{
public:
    /// Does not own the information object.
    explicit Module(InformationObject* information);
    virtual ~Module();

    /// Makes the module's commands, once each.
    virtual void registerCommand();
    /// All GUI entries of the module's commands.
    virtual std::list<CommandGUIDescriptor*> getGUIDescriptions();
    virtual int getInterfaceVersion() const = 0;
    /// Start work, on the application thread; progress is never empty.
    virtual void initialize(boost::function<void(QString)> progress) = 0;
    /// Comes before the module is deleted.
    virtual void finalize() = 0;

    InformationObject* getInformationObject() const;

    /// The commands that registerCommand made, in order of registration.
    const std::vector<std::unique_ptr<Command>>& getCommands() const;
    /// Deletes the commands; the module follows.
    void deleteCommands();

    /// GUI flag -> translated group -> place.
    const std::map<int, std::map<QString, MenuAndToolbarManager::Position>>& getPositions() const;

protected:
    /// Filled by the constructor of the derived class.
    std::map<int, std::map<QString, MenuAndToolbarManager::Position>> m_Positions;

private:
    friend class ModuleManager;

    InformationObject* mp_InformationObject;
    std::vector<Command* (*)()> m_CreateFunctions;
    std::vector<std::unique_ptr<Command>> m_Commands;
};

} // namespace zeb::main
