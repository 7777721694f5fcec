#include "kernel/main/module/modulemanager.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulefactory.h"

#include <QDir>
#include <QHash>
#include <QLibrary>

#include <mutex>
#include <shared_mutex>

namespace zeb::main {

using zeb::log::logError;

namespace {

/// The order in which modules are created and started. What a module links is loaded before it, so
/// the order of loading follows by itself.
///
/// History comes first, since the others take part in savepoints. Project comes before scene, whose
/// constructor makes the savepoint handler, which joins project files only if there are any. What
/// this list does not name comes before the last one: that shows the menu entries of all others.
const QStringList ModuleOrder{"mod_history",    "mod_project",     "mod_scene",   "mod_collision",
                              "mod_trajectory", "mod_indentation", "mod_fitting", "mod_grab",
                              "mod_diagram",    "mod_export",      "mod_lod",     "mod_welcome"};

struct LoadedModule
{
    std::unique_ptr<Module> module;
    void (*recycleFactory)() = nullptr;
};

struct Modules
{
    std::shared_mutex mutex;
    std::vector<LoadedModule> list;
    QHash<QString, Command*> commands;
};

/// Never destroyed: a program that ends early must not delete modules when Qt is gone.
Modules& modules()
{
    static Modules& instance = *new Modules;
    return instance;
}

/// Runs a step of a module; one that throws is logged, and the program goes on.
template <class Step>
bool attempt(const QString& name, const Step& step)
{
    try {
        step();
        return true;
    } catch (...) {
        logError(QString("Module %1 failed: %2").arg(name, zeb::Exception::describeCurrent()));
        return false;
    }
}

QStringList findLibraries(const QString& directory)
{
    QStringList others = QDir(directory).entryList({"*.so"}, QDir::Files, QDir::Name);
    QStringList ordered;
    for (const QString& name : ModuleOrder)
        if (others.removeOne(name + ".so"))
            ordered.append(name + ".so");
    const bool hasLast = !ordered.isEmpty() && ordered.last() == ModuleOrder.last() + ".so";
    const QString last = hasLast ? ordered.takeLast() : QString();
    ordered += others;
    if (hasLast)
        ordered.append(last);
    return ordered;
}

struct Entry
{
    QString name;
    ModuleFactory* (*getFactory)();
    void (*recycleFactory)();
};

/// Loads with local symbols, so that every module finds its own entry functions.
std::optional<Entry> loadLibrary(const QString& directory, const QString& name)
{
    QLibrary library(QDir(directory).absoluteFilePath(name));
    library.setLoadHints(QLibrary::ResolveAllSymbolsHint | QLibrary::PreventUnloadHint);
    if (!library.load()) {
        logError(QString("Module %1 does not load: %2").arg(name, library.errorString()));
        return std::nullopt;
    }
    const Entry entry{name, reinterpret_cast<ModuleFactory* (*)()>(library.resolve("getFactory")),
                      reinterpret_cast<void (*)()>(library.resolve("recycleFactory"))};
    if (entry.getFactory && entry.recycleFactory)
        return entry;
    logError(name + " is not a module: getFactory or recycleFactory is missing");
    return std::nullopt;
}

bool hasRightVersion(const Module& module, const QString& name)
{
    const int version = module.getInterfaceVersion();
    if (version == Module::InterfaceVersion)
        return true;
    logError(QString("Module %1 has interface version %2").arg(name, QString::number(version)));
    return false;
}

/// The last module, finalised; it stays in the list until its destructor has run.
void unloadLast()
{
    const LoadedModule& last = modules().list.back();
    Module& module = *last.module;
    attempt(module.getInformationObject()->getName(), [&] { module.finalize(); });
    {
        const std::unique_lock lock(modules().mutex);
        for (const auto& command : module.getCommands())
            if (modules().commands.value(command->getName()) == command.get())
                modules().commands.remove(command->getName());
    }
    module.deleteCommands();
    delete &module;

    void (*const recycleFactory)() = last.recycleFactory;
    {
        const std::unique_lock lock(modules().mutex);
        static_cast<void>(modules().list.back().module.release());
        modules().list.pop_back();
    }
    if (recycleFactory)
        recycleFactory();
}

} // namespace

ModuleManager* ModuleManager::getInstance()
{
    static ModuleManager instance;
    return &instance;
}

Module* ModuleManager::getModule(const QString& name)
{
    const std::shared_lock lock(modules().mutex);
    for (const LoadedModule& loaded : modules().list)
        if (loaded.module->getInformationObject()->getName() == name)
            return loaded.module.get();
    return nullptr;
}

Command* ModuleManager::getCommand(const QString& name)
{
    const std::shared_lock lock(modules().mutex);
    return modules().commands.value(name);
}

std::list<Module*> ModuleManager::getModules()
{
    const std::shared_lock lock(modules().mutex);
    std::list<Module*> all;
    for (const LoadedModule& loaded : modules().list)
        all.push_back(loaded.module.get());
    return all;
}

void ModuleManager::loadModules(const QString& directory)
{
    std::vector<Entry> entries;
    for (const QString& name : findLibraries(directory))
        if (const std::optional<Entry> entry = loadLibrary(directory, name))
            entries.push_back(*entry);

    // Commands look for each other's panels and read settings, so all modules come first.
    std::vector<Module*> created;
    for (const Entry& entry : entries)
        if (Module* module = createModule(entry.name, entry.getFactory(), entry.recycleFactory))
            created.push_back(module);
    for (Module* module : created)
        module->registerCommand();
}

void ModuleManager::addModule(ModuleFactory* factory)
{
    if (Module* module = createModule("of the program", factory, nullptr))
        module->registerCommand();
}

Command* ModuleManager::createCommand(Command* (*create)())
{
    Command* command = nullptr;
    if (!attempt("with a new command", [&] { command = create(); }) || !command)
        return nullptr;
    command->makeRegistered();
    const std::unique_lock lock(modules().mutex);
    Command*& known = modules().commands[command->getName()];
    if (known)
        logError(QString("Command '%1' is left out: there is another one of this name").arg(command->getName()));
    else
        known = command;
    return command;
}

Module* ModuleManager::createModule(const QString& name, ModuleFactory* factory, void (*recycleFactory)())
{
    std::unique_ptr<Module> module;
    attempt(name, [&] { module.reset(factory->createModule()); });
    if (!module || !hasRightVersion(*module, name)) {
        module.reset();
        if (recycleFactory)
            recycleFactory();
        return nullptr;
    }
    module->m_CreateFunctions = factory->getPrimaryCommands();
    const std::unique_lock lock(modules().mutex);
    modules().list.push_back({std::move(module), recycleFactory});
    return modules().list.back().module.get();
}

void ModuleManager::initializeModules(const boost::function<void(QString)>& progress)
{
    for (Module* module : getModules())
        attempt(module->getInformationObject()->getName(), [&] { module->initialize(progress); });
}

void ModuleManager::unloadModules()
{
    while (!modules().list.empty())
        unloadLast();
}

} // namespace zeb::main
