#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/modulefactory.h"

#include <utility>

namespace zeb::main {

/// The factory of the module class M, made on the first call: by the static initialisers of the
/// module's commands. M tells who it is with a static createInformation().
template <class M>
class SingleModuleFactory : public ModuleFactory
{
public:
    static SingleModuleFactory* getInstance()
    {
        if (!mp_This)
            mp_This = new SingleModuleFactory;
        return mp_This;
    }

    static void recycle() { delete std::exchange(mp_This, nullptr); }

    /// For the static initialiser of a command's source file.
    template <class C>
    static bool registerCommand()
    {
        return getInstance()->registerPrimaryCommand([]() -> Command* { return new C; });
    }

    /// The information's icon needs an application, which there may not be before.
    Module* createModule() override
    {
        if (!mp_InformationObject)
            mp_InformationObject = M::createInformation();
        return new M(mp_InformationObject);
    }

private:
    static inline SingleModuleFactory* mp_This = nullptr;
};

} // namespace zeb::main

/// Stands once in every module, outside of all namespaces: the two functions that the program looks for.
#define ZEB_MODULE(M)                                                                                                  \
    zeb::main::ModuleFactory* getFactory()                                                                             \
    {                                                                                                                  \
        return zeb::main::SingleModuleFactory<M>::getInstance();                                                       \
    }                                                                                                                  \
    void recycleFactory()                                                                                              \
    {                                                                                                                  \
        zeb::main::SingleModuleFactory<M>::recycle();                                                                  \
    }
