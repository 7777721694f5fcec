/*
 * Ties parameters to keys of the user's settings. Each call of addSwitch() or addSetting() appends
 * one parameter and one key, and execute() later walks both lists by the same index to store the
 * values.
 */
#include "module_collision/commands/usersettingscommand.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "module_collision/commands/stepcommand.h"

#include <algorithm>

using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::collision {

UserSettingsCommand::UserSettingsCommand(CommandDescriptor* descriptor, int position, const QString& title,
                                         const QString& setName)
    : SettingsCommand(descriptor, QObject::tr("Collision"), position, title)
{
    getParameterSets() = {ParameterSet(0, setName)};
}

void UserSettingsCommand::addSwitch(const QString& key, const QString& name, bool isOnByDefault)
{
    // A stored value wins over the default. The bool becomes 0 or 1, as the parameter's
    // description has it.
    addSetting(key, new Parameter<bool>(name, "0=false, 1=true"), zebSettings()->value(key, isOnByDefault).toBool());
}

void UserSettingsCommand::addSetting(const QString& key, AbstractParameter* parameter, int value)
{
    parameter->setDefaultParameterForDefaultGUI(QString::number(value));
    getParameterSets().front().addParameter(parameter);
    // Must grow together with the parameter list; a parameter without a key would shift all later
    // pairs.
    m_Keys << key;
}

void UserSettingsCommand::execute()
{
    const auto& parameters = getParameterSets().front().getParameterList();
    // Checked before anything is written, so a missing value leaves all settings as they were.
    if (!std::all_of(parameters.begin(), parameters.end(), std::mem_fn(&AbstractParameter::hasValue)))
        return refuse("Parameter failure");
    // Moves that came before are detected with the settings that held for them.
    prepareToReadSteps();
    for (int i = 0; i < m_Keys.size(); ++i) {
        const QString text = parameters[i]->toString();
        zebSettings()->setValue(m_Keys[i], text);
        parameters[i]->setDefaultParameterForDefaultGUI(text);
    }
    // Told after the loop, so that listeners find all new values and no mixture.
    notifySettingsChanged();
}

} // namespace zeb::commands::collision
