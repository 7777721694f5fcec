#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::main {

/// The host as a module among the others: its own commands, and the places of its groups.
class HostModule : public Module
{
public:
    explicit HostModule(InformationObject* information);

    static InformationObject* createInformation();
};

/// Files in builtin/ register their commands here, and keep the result in a static.
using HostFactory = SingleModuleFactory<HostModule>;

} // namespace zeb::main
