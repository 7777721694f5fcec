#include "welcome/commands/setenablewelcomegui.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "welcome/modulewelcome.h"

using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::welcome {

namespace {

constexpr char Key[] = "settings/donotshowwelcome";

const bool m_Registered = zeb::welcome::ModuleWelcome::ModuleWelcomeFactory::registerCommand<SetEnableWelcomeGUI>();

} // namespace

SetEnableWelcomeGUI::SetEnableWelcomeGUI()
    : SettingsCommand(new CommandDescriptor("Enables the Welcome-GUI", CommandName), QObject::tr("Global"), 90,
                      QObject::tr("Welcome-GUI"))
    , mp_Hidden(new Parameter<bool>(
          "Hide Welcome-GUI", "If checked (1=true, 0=false) the Welcome-GUI will be not be shown at program startup."))
{
    mp_Hidden->setDefaultParameterForDefaultGUI(QString::number(isHidden()));
    ParameterSet set(0, QObject::tr("Welcome GUI"));
    set.addParameter(mp_Hidden);
    getParameterSets() = {set};
}

bool SetEnableWelcomeGUI::isHidden()
{
    return zebSettings()->value(Key, false).toBool();
}

void SetEnableWelcomeGUI::setHidden(bool hidden)
{
    zebSettings()->setValue(Key, hidden);
    if (auto* const command = dynamic_cast<SetEnableWelcomeGUI*>(ModuleManager::getCommand(CommandName)))
        command->mp_Hidden->setDefaultParameterForDefaultGUI(QString::number(hidden));
}

void SetEnableWelcomeGUI::execute()
{
    bool hidden = false;
    if (!readParameters(mp_SelectedParameterSet, hidden))
        return refuse("Parameter failure");
    setHidden(hidden);
    notifySettingsChanged();
}

} // namespace zeb::commands::welcome
