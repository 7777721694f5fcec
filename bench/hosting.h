#pragma once

#include "kernel/main/module/singlemodulefactory.h"
#include "tests/support/hostedmodules.h"

namespace zeb::bench {

/// The program around these modules, in this order.
template <class... Module>
zeb::test::HostedModules host()
{
    return zeb::test::HostedModules(
        {[]() -> zeb::main::ModuleFactory* { return zeb::main::SingleModuleFactory<Module>::getInstance(); }...});
}

} // namespace zeb::bench
