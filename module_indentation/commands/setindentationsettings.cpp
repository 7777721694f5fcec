#include "kernel/log/warn.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/moduleindentation.h"

using namespace zeb::indentation::settings;
using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::indentation {

/// Sets which results jobs and refinements keep.
class SetIndentationSettings : public SettingsCommand
{
public:
    SetIndentationSettings()
        : SettingsCommand(new CommandDescriptor("Sets the indentation settings", "setindentationsettings"),
                          QObject::tr("Indentation"), 10, QObject::tr("Indentation settings"))
    {
        ParameterSet set(0, "Indentation");
        set.addParameter(mp_OnlyLast);
        set.addParameter(mp_Most);
        getParameterSets() = {set};
        readDefaults();
    }

    void execute() override
    {
        bool onlyLast = false;
        int most = 0;
        if (!readParameters(mp_SelectedParameterSet, onlyLast, most))
            return warn("Parameter failure");
        if (most < -1 || most == 0)
            return warn("The number to store results must be -1 or greater then zero");
        ShowOnlyLastRefineResult.write(onlyLast);
        StoredResults.write(most);
        readDefaults();
        notifySettingsChanged();
    }

private:
    void readDefaults()
    {
        mp_OnlyLast->setDefaultParameterForDefaultGUI(QString::number(ShowOnlyLastRefineResult.read()));
        mp_Most->setDefaultParameterForDefaultGUI(QString::number(StoredResults.read()));
    }

    // The parameter set owns them.
    AbstractParameter* const mp_OnlyLast = new Parameter<bool>("Show only last Refine result", "0=false, 1=true");
    AbstractParameter* const mp_Most =
        new Parameter<int>("Number of stored results", "all other results will be delted, -1 store all results");
};

namespace {

const bool m_Registered =
    zeb::indentation::ModuleIndentation::ModuleIndentationFactory::registerCommand<SetIndentationSettings>();

} // namespace

} // namespace zeb::commands::indentation
