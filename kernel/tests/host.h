#pragma once

#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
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
