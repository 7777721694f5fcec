/*
 * Opens the welcome window on command, unless arguments, batch mode or the stored setting speak
 * against it, or one is already open.
 */
#include "welcome/commands/showwelcomegui.h"

#include "kernel/main/overseer.h"
#include "welcome/gui/welcomegui.h"
#include "welcome/modulewelcome.h"
#include "welcome/welcomesettings.h"

#include <QCoreApplication>

using namespace zeb::main;
using zeb::gui::welcome::WelcomeGUI;

namespace zeb::commands::welcome {

namespace {

const bool isRegistered = zeb::welcome::ModuleWelcome::ModuleWelcomeFactory::registerCommand<ShowWelcomeGUI>();

} // namespace

ShowWelcomeGUI::ShowWelcomeGUI()
    : Command(new CommandDescriptor("Shows the welcome GUI", CommandName))
{
    m_ExecutionMode = Application;
}

bool ShowWelcomeGUI::isWanted(const QStringList& programArguments)
{
    // The program alone gives a size of 1 and passes; one further argument makes it 2 and keeps
    // the window away.
    return programArguments.size() <= 1 && !Overseer::isBatchMode() && !zeb::welcome::IsHidden.read();
}

void ShowWelcomeGUI::execute()
{
    // No pointer is kept, since the window deletes itself on closing.
    if (isWanted(QCoreApplication::arguments()) && !WelcomeGUI::findWindow())
        (new WelcomeGUI)->show();
}

} // namespace zeb::commands::welcome
