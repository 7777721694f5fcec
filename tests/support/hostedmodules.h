#pragma once

#include "kernel/main/hostmodule.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/threads/workerqueue.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace zeb::test {

/// The program around the modules that a test links, without their libraries being searched for.
/// Make one before the tests run:
///
///     const auto* const environment = testing::AddGlobalTestEnvironment(new HostedModules({&getMyFactory}));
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

} // namespace zeb::test
