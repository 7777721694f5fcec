#pragma once

#include <QString>

#include <boost/function.hpp>

#include <list>

namespace zeb::main {

class Command;
class Module;
class ModuleFactory;

/// Loads the modules in their fixed order, and finds them and their commands by name.
class ModuleManager
{
public:
    static ModuleManager* getInstance();

    /// The module whose information object has this name, or null; answers during that module's
    /// initialize and destructor.
    static Module* getModule(const QString& name);
    /// The registered object itself, or null.
    static Command* getCommand(const QString& name);
    /// All modules, the host's own first, in order of creation.
    static std::list<Module*> getModules();

    /// Loads the libraries of a folder and creates their modules and commands. Libraries that do not
    /// load are logged and left out.
    void loadModules(const QString& directory);
    /// Adds a module that is linked into the program instead of loaded.
    void addModule(ModuleFactory* factory);
    void initializeModules(const boost::function<void(QString)>& progress);
    /// Finalises and deletes all modules, in reverse order.
    void unloadModules();

private:
    friend class Module;

    /// Null, and logged, when the command cannot be made.
    static Command* createCommand(Command* (*create)());
    /// Null, and logged, when there is none or it has the wrong interface version.
    static Module* createModule(const QString& name, ModuleFactory* factory, void (*recycleFactory)());
};

} // namespace zeb::main
