#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/modulefactory.h"

namespace zeb::test {

/// Shows what the main window makes of a well-filled program.
class ModuleTest : public zeb::main::Module
{
public:
    explicit ModuleTest(zeb::main::InformationObject* information);

    void initialize(boost::function<void(QString)> progress) override;

    static zeb::main::InformationObject* createInformation();
};

} // namespace zeb::test
