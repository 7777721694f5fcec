#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::trajectory {

/// Moves a model along a path, around what is in its way, and keeps every step that it took.
class ModuleTrajectory : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleTrajectory> ModuleTrajectoryFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleTrajectory(zeb::main::InformationObject* information);
    ~ModuleTrajectory() override;

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::trajectory
