#pragma once

#include "module_collision/tests/fixtures.h"
#include "module_diagram/modulediagram.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_trajectory/moduletrajectory.h"

/// For tests of what is made of contacts: the whole module, behind those that the fixtures of contacts host.
namespace zeb::diagram::fixtures {

using namespace zeb::collision::fixtures;

inline const auto* const g_HostedModule =
    zeb::test::joinModules<zeb::fittingtools::ModuleFittingTools, zeb::trajectory::ModuleTrajectory, ModuleDiagram>();

} // namespace zeb::diagram::fixtures
