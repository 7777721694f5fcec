/*
 * Checks the fields before it writes any, so one bad value leaves all settings as they were. An
 * empty text from findFault() lets store() run, whose result decides whether the change is
 * announced.
 */
#include "kernel/main/command/storedsettingscommand.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"

#include <algorithm>

namespace zeb::main {

StoredSettingsCommand::StoredSettingsCommand(CommandDescriptor* descriptor, const QString& group, int position,
                                             const QString& title, const QString& setName)
    : SettingsCommand(descriptor, group, position, title)
{
    // addAs() puts its parameters into the front set, so this one must exist before a derived
    // constructor adds fields.
    getParameterSets() = {ParameterSet(0, setName)};
}

void StoredSettingsCommand::execute()
{
    const QString fault = findFault();
    if (fault.isEmpty()) {
        if (store())
            notifySettingsChanged();
    } else if (m_LogsRefusals) {
        zeb::log::warn(fault);
    } else {
        refuse(fault);
    }
}

QString StoredSettingsCommand::findFault() const
{
    // Comes first because a field without a value is checked as T(), such as 0 for an int, which
    // could pass as valid.
    if (!std::all_of(m_Fields.begin(), m_Fields.end(), std::mem_fn(&AbstractField::isComplete)))
        return QObject::tr("Parameter failure");
    for (const AbstractField* const field : m_Fields)
        if (const QString fault = field->findFault(); !fault.isEmpty())
            return fault;
    return {};
}

bool StoredSettingsCommand::store()
{
    for (const AbstractField* const field : m_Fields)
        field->store();
    return true;
}

} // namespace zeb::main
