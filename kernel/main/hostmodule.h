#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::main {

/// The host as a module among the others: its own commands, and the places of its groups.
class HostModule : public Module
{
public:
    explicit HostModule(InformationObject* information);

    int getInterfaceVersion() const override { return 1; }
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override;

    static InformationObject* createInformation();
};

/// Files in commands/ register their commands here, and keep the result in a static.
using HostFactory = SingleModuleFactory<HostModule>;

} // namespace zeb::main
