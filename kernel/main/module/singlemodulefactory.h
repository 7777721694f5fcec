#pragma once

#include "kernel/main/module/informationobject.h"
#include "kernel/main/module/modulefactory.h"

#include <utility>

namespace zeb::main {

/// The factory of the module class M, made by whoever asks first: the static initialisers of the
/// module's commands. M tells who it is with a static createInformation().
///
///     ModuleFactory* getFactory() { return SingleModuleFactory<M>::getInstance(); }
///     void recycleFactory() { SingleModuleFactory<M>::recycle(); }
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

    /// There may be no application before, and icons need one.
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
