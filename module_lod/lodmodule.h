#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::lod {

/// Lets models be drawn as simplified copies, while all work is done on their full meshes.
class LodModule : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<LodModule> LodModuleFactory;

    static zeb::main::InformationObject* createInformation();
    explicit LodModule(zeb::main::InformationObject* information);

    int getInterfaceVersion() const override;
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override;
};

} // namespace zeb::lod
