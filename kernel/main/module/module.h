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

/// What a library adds to the program. While it is there, the group of events that has its name is announced.
class Module
{
public:
    static constexpr int InterfaceVersion = 1;

    /// Does not own the information object.
    explicit Module(InformationObject* information);
    virtual ~Module();

    /// Makes the module's commands, once each.
    virtual void registerCommand();
    /// All GUI entries of the module's commands.
    virtual std::list<CommandGUIDescriptor*> getGUIDescriptions();
    /// Inline, so that every library answers with the version that it was built for.
    virtual int getInterfaceVersion() const { return InterfaceVersion; }
    /// Start work, on the application thread; progress is never empty.
    virtual void initialize(boost::function<void(QString)> progress);
    /// Comes before the module is deleted.
    virtual void finalize();

    InformationObject* getInformationObject() const { return mp_InformationObject; }

    /// The commands that registerCommand made, in order of registration.
    const std::vector<std::unique_ptr<Command>>& getCommands() const { return m_Commands; }
    /// Deletes the commands; the module follows.
    void deleteCommands();

    /// GUI flag -> translated group -> place.
    const std::map<int, std::map<QString, MenuAndToolbarManager::Position>>& getPositions() const
    {
        return m_Positions;
    }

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
