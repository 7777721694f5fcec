#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::collision {

/// Finds where models touch, and keeps and shows these contacts for every time step.
class ModuleCollision : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleCollision> ModuleCollisionFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleCollision(zeb::main::InformationObject* information);
    ~ModuleCollision() override;

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::collision
