/*
 * Gathers the command entries of the modules into sorted groups for menus, tool bars and context
 * menus. rebuild hands them to the main window and then informs the observers, which can call
 * getGroups for themselves. The groups are not kept: getGroups reads the modules again at each
 * call.
 */
#include "kernel/main/window/menuandtoolbarmanager.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/window/mainwindow.h"

#include <algorithm>
#include <climits>

namespace zeb::main {

namespace {

std::map<QString, int> placesOf(int flag)
{
    std::map<QString, int> places;
    for (const Module* module : ModuleManager::getModules()) {
        const auto& positions = module->getPositions();
        const auto ofFlag = positions.find(flag);
        if (ofFlag == positions.end())
            continue;
        // emplace keeps a value that is already there, so if two modules place the same title, the
        // earlier module wins.
        for (const auto& [title, position] : ofFlag->second)
            places.emplace(title, position.order);
    }
    return places;
}

} // namespace

MenuAndToolbarManager* MenuAndToolbarManager::getInstance()
{
    static MenuAndToolbarManager instance;
    return &instance;
}

std::vector<MenuAndToolbarManager::Group> MenuAndToolbarManager::getGroups(int flag)
{
    const std::map<QString, int> places = placesOf(flag);
    std::vector<Group> groups;
    for (Module* module : ModuleManager::getModules()) {
        for (CommandGUIDescriptor* entry : module->getGUIDescriptions()) {
            if (!(entry->getGUIFlag() & flag))
                continue;
            const QString title = entry->getGroup();
            auto group = std::find_if(groups.begin(), groups.end(), [&](const Group& g) { return g.title == title; });
            if (group == groups.end()) {
                const auto place = places.find(title);
                // A title that no module has placed goes to the end: places 300, none and 100
                // become 100, 300, none.
                groups.push_back({title, place == places.end() ? INT_MAX : place->second, {}});
                // push_back may have moved the groups, which makes the former iterator invalid.
                group = std::prev(groups.end());
            }
            group->entries.push_back(entry);
        }
    }
    // Stable, so groups with equal places, and below entries with equal positions, stay in the
    // order in which the modules gave them.
    std::stable_sort(groups.begin(), groups.end(), [](const Group& a, const Group& b) { return a.place < b.place; });
    for (Group& group : groups)
        std::stable_sort(group.entries.begin(), group.entries.end(),
                         [](const auto* a, const auto* b) { return a->getPosition() < b->getPosition(); });
    return groups;
}

void MenuAndToolbarManager::rebuild()
{
    // While there is no window, only the observers are informed.
    if (auto* window = static_cast<MainWindow*>(Overseer::getMainWindow()))
        window->showEntries(getGroups(CommandGUIDescriptor::MENU), getGroups(CommandGUIDescriptor::TOOLBAR),
                            getGroups(CommandGUIDescriptor::CONTEXTMENU));
    informObservers(nullptr);
}

} // namespace zeb::main
