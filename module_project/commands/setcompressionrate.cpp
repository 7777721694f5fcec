#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_project/moduleproject.h"

using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::project {

namespace {

constexpr char CommandName[] = "setcompressionrate";
constexpr char Setting[] = "settings/compressionrate";
constexpr int HighestRate = 9;

QString textOf(int rate)
{
    switch (rate) {
    case 0:
        return QObject::tr("0 = no compression");
    case HighestRate:
        return QObject::tr("9 = high compression");
    default:
        return QString::number(rate);
    }
}

std::map<QString, int> getChoices()
{
    std::map<QString, int> choices;
    for (int rate = 0; rate <= HighestRate; ++rate)
        choices[textOf(rate)] = rate;
    return choices;
}

/// How strongly project files are packed.
class SetCompresionRate : public SettingsCommand
{
public:
    SetCompresionRate()
        : SettingsCommand(
              new CommandDescriptor("Sets the compression rate for the project files when saving", CommandName),
              QObject::tr("Project"), 10, QObject::tr("The compression rate for saving projects"))
        , m_Choices(getChoices())
        , mp_Rate(new Parameter<int>("rate", "0-9", QString(), true, &m_Choices))
    {
        ParameterSet set(0, QObject::tr("Compression rate"));
        set.addParameter(mp_Rate);
        getParameterSets().push_back(set);
        showRate(Overseer::getQSettings()->value(Setting, HighestRate).toInt());
    }

    void execute() override
    {
        int rate = 0;
        if (!readParameter(getSelectedParameterSet(), 0, rate))
            return refuse("Parameter failure");
        if (rate < 0 || rate > HighestRate)
            return refuse("The compression rate can only be between 0 and 9 (inclusive)");
        Overseer::getQSettings()->setValue(Setting, rate);
        showRate(rate);
        notifySettingsChanged();
    }

private:
    void showRate(int rate) { mp_Rate->setDefaultParameterForDefaultGUI(textOf(rate)); }

    ComboBoxParameterPanelFactory m_Choices;
    Parameter<int>* mp_Rate;
};

const bool m_Registered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<SetCompresionRate>();

} // namespace

} // namespace zeb::commands::project
