#include "welcome/modulewelcome.h"

#include "kernel/main/overseer.h"
#include "welcome/commands/showwelcomegui.h"
#include "welcome/gui/welcomegui.h"

using namespace zeb::main;

namespace zeb::welcome {

InformationObject* ModuleWelcome::createInformation()
{
    return new InformationObject("offers a welcome screen on ZEB startup", "Welcome", QIcon(":/image/tamsor.png"));
}

void ModuleWelcome::initialize(boost::function<void(QString)> progress)
{
    progress("Initializing welcome screen");
    Overseer::executeNativeCommand(zeb::commands::welcome::ShowWelcomeGUI::CommandName);
}

/// A window that is still open stores its check box while there are settings to take it.
void ModuleWelcome::finalize()
{
    delete zeb::gui::welcome::WelcomeGUI::findWindow();
}

} // namespace zeb::welcome

ZEB_MODULE(zeb::welcome::ModuleWelcome)
