#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::welcome {

/// Greets the user with a window of first steps.
class ModuleWelcome : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleWelcome> ModuleWelcomeFactory;

    static zeb::main::InformationObject* createInformation();
    using Module::Module;

    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override;
};

} // namespace zeb::welcome
