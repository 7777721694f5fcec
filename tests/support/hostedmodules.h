#pragma once

#include "kernel/main/hostmodule.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/module/singlemodulefactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/threads/workerqueue.h"
#include "kernel/main/window/consoleview.h"

#include <QCoreApplication>
#include <QMainWindow>

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <vector>

namespace zeb::test {

/// The program around the modules that a test links, without their libraries being searched for.
class HostedModules : public testing::Environment
{
public:
    typedef zeb::main::ModuleFactory* (*GetFactory)();

    explicit HostedModules(std::vector<GetFactory> factories)
        : m_Factories(std::move(factories))
    {
    }

    void SetUp() override
    {
        m_Overseer = std::make_unique<zeb::main::Overseer>();
        zeb::main::ModuleManager* const modules = zeb::main::ModuleManager::getInstance();
        modules->addModule(zeb::main::HostFactory::getInstance());
        for (const GetFactory getFactory : m_Factories)
            modules->addModule(getFactory());
        modules->initializeModules([](const QString&) {});
    }

    void TearDown() override
    {
        zeb::main::Overseer::getCommandProcessor()->shutDown();
        zeb::main::ModuleManager::getInstance()->unloadModules();
        zeb::main::WorkerQueue::shutDown();
        m_Overseer.reset();
    }

private:
    std::vector<GetFactory> m_Factories;
    std::unique_ptr<zeb::main::Overseer> m_Overseer;
};

template <class Module>
zeb::main::ModuleFactory* factoryOf()
{
    return zeb::main::SingleModuleFactory<Module>::getInstance();
}

/// Hosts these modules, in this order, while the tests run:
///
///     const auto* const g_Environment = zeb::test::hostModules<MyModule, AnotherModule>();
template <class... Module>
testing::Environment* hostModules()
{
    return testing::AddGlobalTestEnvironment(new HostedModules({&factoryOf<Module>...}));
}

/// Adds more to those that a fixture's header hosts.
template <class... Module>
testing::Environment* joinModules()
{
    class Joining : public testing::Environment
    {
        void SetUp() override { (join(factoryOf<Module>()), ...); }

        static void join(zeb::main::ModuleFactory* factory)
        {
            zeb::main::ModuleManager::getInstance()->addModule(factory);
            zeb::main::ModuleManager::getModules().back()->initialize([](const QString&) {});
        }
    };
    return testing::AddGlobalTestEnvironment(new Joining);
}

/// What the console has shown since the last call.
inline QString takeConsole()
{
    QCoreApplication::processEvents();
    auto* const console = zeb::main::Overseer::getMainWindow()->findChild<zeb::main::ConsoleView*>();
    const QString text = console->toPlainText();
    console->clear();
    return text;
}

/// What the program logs meanwhile, on all levels, and what it tells Qt's message handler.
inline std::string logOf(const std::function<void()>& action)
{
    testing::internal::CaptureStderr();
    action();
    return testing::internal::GetCapturedStderr();
}

} // namespace zeb::test
