#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::history {

/// Keeps savepoints: named snapshots of state that other modules contribute.
class ModuleHistory : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleHistory> ModuleHistoryFactory;

    static zeb::main::InformationObject* createInformation();
    using Module::Module;

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::history
