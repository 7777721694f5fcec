#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_lod/defaultlevel.h"
#include "module_lod/lodmodule.h"

#include <QSlider>

using namespace zeb::lod;
using namespace zeb::main;
using zeb::main::refuse;

namespace zeb::commands::lod {

namespace {

constexpr char Name[] = "setdefaultlod";

QSlider* createSlider()
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setRange(LowestLevel, FullDetail);
    slider->setValue(getDefaultLevel());
    slider->setTickInterval(100);
    slider->setTickPosition(QSlider::TicksBelow);
    return slider;
}

/// Sets the level of detail of the models that are added from now on.
class SetDefaultLod : public SettingsCommand
{
public:
    SetDefaultLod()
        : SettingsCommand(new CommandDescriptor("Sets the default level of detail for all models", Name),
                          QObject::tr("Scene"), 70, QObject::tr("The default level of detail value"))
        , mp_Level(new Parameter<int>("Level per mill", "1-1000", QString(), true, &m_SliderFactory))
    {
        mp_Level->setDefaultParameterForDefaultGUI(QString::number(getDefaultLevel()));
        ParameterSet set(0, QObject::tr("Level of detail"));
        set.addParameter(mp_Level);
        getParameterSets() = {set};
    }

    void execute() override
    {
        int level = 0;
        if (!readParameters(mp_SelectedParameterSet, level))
            return refuse("Parameter failure");
        if (level < LowestLevel || level > FullDetail)
            return refuse("The default level of detail may only be between 1-1000");
        setDefaultLevel(level);
        mp_Level->setDefaultParameterForDefaultGUI(QString::number(level));
        notifySettingsChanged();
    }

private:
    SliderParameterPanelFactory m_SliderFactory{&createSlider};
    Parameter<int>* mp_Level;
};

const bool m_Registered = LodModule::LodModuleFactory::registerCommand<SetDefaultLod>();

} // namespace

} // namespace zeb::commands::lod
