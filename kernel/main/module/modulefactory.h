#pragma once

#include <vector>

namespace zeb::main {

class Command;
class InformationObject;
class Module;

/// One per module, made on the first getFactory().
class ModuleFactory
{
public:
    /// Deletes the information object.
    virtual ~ModuleFactory();

    virtual Module* createModule() = 0;

    /// Only stores the function; always true, so that static initialisers can keep the result.
    bool registerPrimaryCommand(Command* (*create)());
    const std::vector<Command* (*)()>& getPrimaryCommands() const;

protected:
    /// Made by the derived class.
    InformationObject* mp_InformationObject = nullptr;

private:
    std::vector<Command* (*)()> m_PrimaryCommands;
};

} // namespace zeb::main

extern "C" {
/// Exported by every module: the same object on every call.
zeb::main::ModuleFactory* getFactory();
/// Exported by every module: deletes it; a later getFactory() makes a new one.
void recycleFactory();
}
