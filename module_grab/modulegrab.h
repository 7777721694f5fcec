/*
 * Declares the module that ties grabbing to the program; commands such as SetVideoSettings
 * register with its factory type, and initialize() reports its progress as text.
 */
#pragma once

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

    void initialize(boost::function<void(QString)> progress) override;
};

} // namespace zeb::grab
