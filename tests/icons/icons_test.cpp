/*
 * Loads all modules into this process and draws the icon of each module and of each of its
 * entries, failing with the name of one that stays blank. Entries in the settings and two that
 * show their text are exempt.
 */
#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/module/informationobject.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/program.h"

#include <gtest/gtest.h>

using namespace zeb::main;

namespace {

/// False also for a name that no resource has.
bool showsSomething(const QIcon& icon)
{
    // A missing icon gives an empty image, whose loops never run. A pixel counts from an alpha of
    // 128, so a faint shadow alone is not enough.
    const QImage image = icon.pixmap(16).toImage();
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qAlpha(image.pixel(x, y)) > 127)
                return true;
    return false;
}

} // namespace

TEST(Icons, EveryModuleAndEntryHasOne)
{
    const Program program(QCoreApplication::applicationDirPath() + "/../bin/modules");
    // Without modules the loops below would pass without checking anything.
    ASSERT_GT(ModuleManager::getModules().size(), 1u);
    for (Module* const module : ModuleManager::getModules()) {
        EXPECT_TRUE(showsSomething(module->getInformationObject()->getIcon()))
            << qPrintable(module->getInformationObject()->getName());
        for (const CommandGUIDescriptor* const entry : module->getGUIDescriptions()) {
            const bool isInSettings = entry->getGUIFlag() == CommandGUIDescriptor::SETTINGS;
            const bool showsItsText =
                entry->getCommandName() == "switchtrajectorymode" || entry->getCommandName() == "refine";
            // The order matters: the action is asked for its icon only if neither exemption holds.
            EXPECT_TRUE(isInSettings || showsItsText || showsSomething(entry->getQAction()->icon()))
                << qPrintable(entry->getNameOnGUI());
        }
    }
}
