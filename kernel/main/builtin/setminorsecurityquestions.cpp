/*
 * Registers a settings command for the single setting AsksBeforeLoss, which covers deletions as
 * well as ending the program with unsaved changes. Nothing is asked here; the command only offers
 * the setting.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/usersettings.h"

namespace zeb::commands {

using namespace zeb::main;

namespace {

class SetMinorSecurityQuestions : public StoredSettingsCommand
{
public:
    SetMinorSecurityQuestions()
        : StoredSettingsCommand(
              new CommandDescriptor(QObject::tr("Chooses whether the program asks before it deletes something"),
                                    "setminorsecurityquestions"),
              QObject::tr("Global"), 0, QObject::tr("Security questions"), QObject::tr("Security questions"))
    {
        m_LogsRefusals = true;
        // No converter, panel or write function is set on the result, so the setting is handled as
        // add() prepares it.
        add(AsksBeforeLoss, QObject::tr("Ask before deleting"),
            QObject::tr("Asks before elements, points and lines are deleted, and before the program ends with unsaved "
                        "changes"));
    }
};

const bool isRegistered = HostFactory::registerCommand<SetMinorSecurityQuestions>();

} // namespace

} // namespace zeb::commands
