/*
 * Registers a settings command that ties the stored flag IsHidden to an option the user can
 * change. The flag counts in the negative: 1 keeps the window away, while 0, its default, lets it
 * show.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "welcome/modulewelcome.h"
#include "welcome/welcomesettings.h"

using namespace zeb::main;

namespace zeb::commands::welcome {

namespace {

/// With the argument 1, keeps the welcome window away at later starts.
class SetEnableWelcomeGUI : public StoredSettingsCommand
{
public:
    SetEnableWelcomeGUI()
        : StoredSettingsCommand(new CommandDescriptor("Enables the Welcome-GUI", "setenablewelcomegui"),
                                QObject::tr("Global"), 90, QObject::tr("Welcome-GUI"), QObject::tr("Welcome GUI"))
    {
        add(zeb::welcome::IsHidden, "Hide Welcome-GUI",
            "If checked (1=true, 0=false) the Welcome-GUI will be not be shown at program startup.");
    }
};

// Exists for its initializer, which registers the command when static objects are set up.
const bool isRegistered = zeb::welcome::ModuleWelcome::ModuleWelcomeFactory::registerCommand<SetEnableWelcomeGUI>();

} // namespace

} // namespace zeb::commands::welcome
