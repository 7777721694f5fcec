#pragma once

#include "kernel/main/module.h"
#include "kernel/main/modulefactory.h"

namespace zeb::history {

/// Keeps savepoints: named snapshots of state that other modules contribute.
class ModuleHistory : public zeb::main::Module
{
public:
    class ModuleHistoryFactory : public zeb::main::ModuleFactory
    {
    public:
        static ModuleHistoryFactory* getInstance();
        static void recycle();

        zeb::main::Module* createModule() override;

    private:
        ModuleHistoryFactory();
        ~ModuleHistoryFactory() override;

        static ModuleHistoryFactory* mp_This;
    };

    explicit ModuleHistory(zeb::main::InformationObject* information);

    int getInterfaceVersion() const override;
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override;
};

} // namespace zeb::history
