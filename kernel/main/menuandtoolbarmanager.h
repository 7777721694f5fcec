#pragma once

#include "kernel/util/zobservedclass.h"

namespace zeb::main {

/// Builds menus, tool bars and settings pages from the commands' GUI entries, and informs its
/// observers after it has rebuilt the menus.
class MenuAndToolbarManager : public zeb::util::ZObservedClass
{
public:
    /// Place of a group among its kind.
    struct Position
    {
        explicit Position(int order = 0)
            : order(order)
        {
        }
        int order;
    };

    static MenuAndToolbarManager* getInstance();

    /// Builds everything anew from the modules' present entries. Application thread.
    void rebuild();
};

} // namespace zeb::main
