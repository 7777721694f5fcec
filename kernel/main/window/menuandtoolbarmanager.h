#pragma once

#include "kernel/main/event/zobservedclass.h"

#include <QString>

#include <vector>

namespace zeb::main {

class CommandGUIDescriptor;

/// Builds menus, tool bars and settings pages from the commands' GUI entries, and informs its
/// observers after it has rebuilt the menus.
class MenuAndToolbarManager : public zeb::util::ZObservedClass
{
public:
    /// Place of a group among its kind.
    struct Position
    {
        Position(int order)
            : order(order)
        {
        }
        int order;
    };

    /// One menu, tool bar or group of a settings page, with its entries in order.
    struct Group
    {
        QString title;
        int place;
        std::vector<CommandGUIDescriptor*> entries;
    };

    static MenuAndToolbarManager* getInstance();

    /// The groups of one kind (a CommandGUIDescriptor::GUIFLAG) in order, from the modules' present entries.
    static std::vector<Group> getGroups(int flag);

    /// Builds everything anew from the modules' present entries. Application thread.
    void rebuild();
};

} // namespace zeb::main
