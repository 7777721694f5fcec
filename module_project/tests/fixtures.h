#pragma once

#include "module_project/tests/projecttest.h"

/// What the tests of project files share.
namespace zeb::project::fixtures {

inline const auto* const g_Environment = zeb::test::hostModules<ModuleProject, zeb::scene::ModuleScene>();

} // namespace zeb::project::fixtures
