#pragma once

#include "module_project/tests/projecttest.h"

/// What the tests of project files share.
namespace zeb::project::fixtures {

inline const auto* const g_Environment = testing::AddGlobalTestEnvironment(new zeb::test::HostedModules(
    {[]() -> zeb::main::ModuleFactory* { return ModuleProject::ModuleProjectFactory::getInstance(); },
     []() -> zeb::main::ModuleFactory* { return zeb::scene::ModuleScene::ModuleSceneFactory::getInstance(); }}));

} // namespace zeb::project::fixtures
