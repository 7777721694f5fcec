#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::lod {

/// Lets models be drawn as simplified copies, while all work is done on their full meshes.
class LodModule : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<LodModule> LodModuleFactory;

    static zeb::main::InformationObject* createInformation();
    using Module::Module;

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::lod
