/*
 * Lets the user change two stored settings of the indentation module. The constructor only ties
 * each setting to a parameter, with a test for the values it accepts where one is needed; there is
 * no execute() here, so the base class does the work when the command runs.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::main;
using namespace zeb::indentation::settings;

namespace zeb::commands::indentation {

namespace {

/// Sets which results jobs and refinements keep.
class SetIndentationSettings : public StoredSettingsCommand
{
public:
    SetIndentationSettings()
        : StoredSettingsCommand(new CommandDescriptor("Sets the indentation settings", "setindentationsettings"),
                                QObject::tr("Indentation"), 10, QObject::tr("Indentation settings"), "Indentation")
    {
        m_LogsRefusals = true;
        add(ShowOnlyLastRefineResult, "Show only last Refine result", "0=false, 1=true");
        // The test lets 1, 5 and -1 through, where -1 means no limit; 0 and -2 are refused.
        add(StoredResults, "Number of stored results", "all other results will be delted, -1 store all results")
            .refuseUnless([](int most) { return most > 0 || most == -1; },
                          "The number to store results must be -1 or greater then zero");
    }
};

const bool isRegistered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<SetIndentationSettings>();

} // namespace

} // namespace zeb::commands::indentation
