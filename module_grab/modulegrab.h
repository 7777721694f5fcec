#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::grab {

/// Takes pictures and videos of the view.
class ModuleGrab : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleGrab> ModuleGrabFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleGrab(zeb::main::InformationObject* information);
    ~ModuleGrab() override;

    int getInterfaceVersion() const override { return 1; }
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override {}
};

} // namespace zeb::grab
