#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::xport {

/// Writes models as they stand in the scene, with their contacts, into mesh files.
class ModuleExport : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleExport> ModuleExportFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleExport(zeb::main::InformationObject* information);
    ~ModuleExport() override;

    int getInterfaceVersion() const override { return 1; }
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override {}
};

} // namespace zeb::xport
