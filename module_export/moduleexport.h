#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::xport {

/// Writes models as they stand in the scene, with their contacts, into mesh files.
class ModuleExport : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleExport> ModuleExportFactory;

    static zeb::main::InformationObject* createInformation();
    using Module::Module;
    ~ModuleExport() override;

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::xport
