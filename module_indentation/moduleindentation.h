#pragma once

#include "kernel/main/module/singlemodulefactory.h"

namespace zeb::indentation {

/// Tries a model at many places against another one, and keeps the placements that touch most.
class ModuleIndentation : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleIndentation> ModuleIndentationFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleIndentation(zeb::main::InformationObject* information);
    ~ModuleIndentation() override;

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::indentation
