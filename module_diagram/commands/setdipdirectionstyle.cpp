#include "kernel/log/warn.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/util/angles.h"

using namespace zeb::main;
using zeb::log::warn;
using zeb::util::diagram::Angles;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "setdipdirectionstyle";

/// Chooses the range in which dip directions are given.
class SetDipDirectionStyle : public SettingsCommand
{
public:
    SetDipDirectionStyle()
        : SettingsCommand(new CommandDescriptor("Sets the style for the output of the DIP-Direction", Name), "Diagram",
                          10, "Set DIP-Direction style")
    {
        m_ExecutionMode = Application;
        mp_Style->setDefaultParameterForDefaultGUI(findText(zebSettings()->value(Angles::StyleKey, 0).toInt()));
        ParameterSet set(0, "DIP-Direction style");
        set.addParameter(mp_Style);
        getParameterSets() = {set};
    }

    void execute() override
    {
        int style = 0;
        if (!readParameter(mp_SelectedParameterSet, 0, style) || findText(style).isEmpty()) {
            warn("Parameter failure");
            return;
        }
        zebSettings()->setValue(Angles::StyleKey, style);
        mp_Style->setDefaultParameterForDefaultGUI(findText(style));
        notifySettingsChanged();
    }

private:
    /// Empty for a number that is no style.
    QString findText(int style) const
    {
        for (const auto& [text, value] : m_Styles)
            if (value == style)
                return text;
        return {};
    }

    const std::map<QString, int> m_Styles{{"-180° - +180°", Angles::STYLE_SIGNED},
                                          {"0° - +360°", Angles::STYLE_FULL_CIRCLE}};
    ComboBoxParameterPanelFactory m_PanelFactory{m_Styles};
    AbstractParameter* const mp_Style =
        new Parameter<int>("DIP-Direction style", "0(-180-+180), 1(0-360)", QString(), true, &m_PanelFactory);
};

const bool m_Registered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<SetDipDirectionStyle>();

} // namespace

} // namespace zeb::commands::diagram
