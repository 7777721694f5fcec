/*
 * Keeps one text in the user's settings: the constructor loads it into the parameter, and
 * execute() stores the parameter's text and announces the change.
 */
#include "kernel/main/builtin/storedsetting.h"

#include "kernel/log/logger.h"
#include "kernel/main/overseer.h"

namespace zeb::commands {

using namespace zeb::main;

StoredSetting::StoredSetting(CommandDescriptor* descriptor, int position, const QString& title, const QString& key,
                             AbstractParameter* parameter, const QString& defaultText)
    : SettingsCommand(descriptor, QObject::tr("Global"), position, title)
    , m_Key(key)
    , mp_Parameter(parameter)
{
    // The default text counts only while the key is missing; a stored empty text is kept.
    parameter->setDefaultParameterForDefaultGUI(Overseer::getQSettings()->value(key, defaultText).toString());
    ParameterSet set(0, title);
    set.addParameter(parameter);
    getParameterSets().push_back(set);
}

void StoredSetting::execute()
{
    const QString text = mp_Parameter->toString();
    // Returns before anything is changed, so the stored text stays and nobody is notified.
    if (!mp_Parameter->hasValue()) {
        zeb::log::Logger::log(2000, "%s", QObject::tr("Parameter failure").toLocal8Bit().constData());
        return;
    }
    Overseer::getQSettings()->setValue(m_Key, text);
    mp_Parameter->setDefaultParameterForDefaultGUI(text);
    notifySettingsChanged();
}

} // namespace zeb::commands
