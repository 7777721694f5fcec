#pragma once

#include "module_collision/tests/fixtures.h"
#include "module_diagram/modulediagram.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_trajectory/moduletrajectory.h"

/// For tests of what is made of contacts: the whole module, behind those that the fixtures of contacts host.
namespace zeb::diagram::fixtures {

using namespace zeb::collision::fixtures;

class HostedModule : public testing::Environment
{
    void SetUp() override
    {
        for (zeb::main::ModuleFactory* factory :
             {factoryOf<zeb::fittingtools::ModuleFittingTools>(), factoryOf<zeb::trajectory::ModuleTrajectory>(),
              factoryOf<ModuleDiagram>()}) {
            zeb::main::ModuleManager::getInstance()->addModule(factory);
            zeb::main::ModuleManager::getModules().back()->initialize([](const QString&) {});
        }
    }
};

inline const auto* const g_HostedModule = testing::AddGlobalTestEnvironment(new HostedModule);

} // namespace zeb::diagram::fixtures
