#pragma once

#include "kernel/main/commandprocessor.h"
#include "kernel/main/module.h"
#include "kernel/main/modulefactory.h"
#include "kernel/main/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/tests/testcommand.h"

#include <gtest/gtest.h>

/// The host without modules from the first test to the last; link this header once a program.
class Host : public testing::Environment
{
public:
    void SetUp() override
    {
        zeb::main::Overseer::setBatchMode();
        m_Overseer = std::make_unique<zeb::main::Overseer>();
    }
    void TearDown() override
    {
        m_Overseer->getCommandProcessor()->shutDown();
        zeb::main::ModuleManager::getInstance()->unloadModules();
        m_Overseer.reset();
    }

private:
    std::unique_ptr<zeb::main::Overseer> m_Overseer;
};

inline testing::Environment* const g_Host = testing::AddGlobalTestEnvironment(new Host);

/// Makes the host know a command, as part of a module of its own, until the last test has ended.
inline TestCommand& registerCommand(TestCommand* command)
{
    using namespace zeb::main;
    static Command* next = nullptr;

    class TestModule : public Module
    {
    public:
        using Module::Module;
        int getInterfaceVersion() const override { return 1; }
        void initialize(boost::function<void(QString)>) override {}
        void finalize() override {}
    };
    class Factory : public ModuleFactory
    {
    public:
        Factory()
        {
            mp_InformationObject = new InformationObject("Test", "Test", QIcon(), QUrl(), QUrl());
            registerPrimaryCommand([] { return std::exchange(next, nullptr); });
        }
        Module* createModule() override { return new TestModule(mp_InformationObject); }
    };
    static std::list<Factory> factories;

    next = command;
    ModuleManager::getInstance()->addModule(&factories.emplace_back());
    return *command;
}
