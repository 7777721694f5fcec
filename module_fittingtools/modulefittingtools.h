#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::fittingtools {

/// Fits planes to selected faces, and finds the lines in which a plane cuts a model.
class ModuleFittingTools : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleFittingTools> ModuleFittingToolsFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleFittingTools(zeb::main::InformationObject* information);
};

} // namespace zeb::fittingtools
