#include "module_scene/commands/settings/setstereomode.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"

using namespace zeb::main;
using zeb::log::warn;
using zeb::main::refuse;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "setstereomode";
constexpr char ModeKey[] = "settings/stereomode";
constexpr char DisparityKey[] = "settings/stereodisparity";
constexpr double DefaultDisparity = 0.6f;

const bool m_Registered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetStereoMode>();

} // namespace

SetStereoMode::SetStereoMode()
    : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the stereo mode"), Name), QObject::tr("Scene"), 20,
                      QObject::tr("The stereo mode to render the scene"))
    , m_StereoModes{{"None", 0}, {"Red/Cyan", 1}, {"Red/Blue", 2}}
    , m_ModePanelFactory(m_StereoModes)
    , m_DisparityPanelFactory(0, 10, 0.1)
    , mp_Mode(new Parameter<int>(QObject::tr("Stereo Mode"), QObject::tr("The stereo mode to render the scene"),
                                 QString(), true, &m_ModePanelFactory))
    , mp_Disparity(new Parameter<double>(QObject::tr("Disparity"), QObject::tr("The disparity of the view"), QString(),
                                         true, &m_DisparityPanelFactory))
{
    ParameterSet set(0, QObject::tr("Stereo options"));
    set.addParameter(mp_Mode);
    set.addParameter(mp_Disparity);
    getParameterSets() = {set};

    const QString mode = getStereoModeName(zebSettings()->value(ModeKey, 0).toInt());
    mp_Mode->setDefaultParameterForDefaultGUI(mode);
    if (mode.isEmpty())
        storeMode(0);
    const double disparity = zebSettings()->value(DisparityKey, DefaultDisparity).toFloat();
    mp_Disparity->setDefaultParameterForDefaultGUI(QString::number(disparity));
    if (!(disparity >= 0))
        storeDisparity(DefaultDisparity);
}

void SetStereoMode::execute()
{
    int mode = 0;
    double disparity = 0;
    if (!readParameters(mp_SelectedParameterSet, mode, disparity)) {
        warn("Parameter failure");
        return;
    }
    if (getStereoModeName(mode).isEmpty())
        warn("Invalid colorname specified");
    else
        storeMode(mode);
    if (disparity > 0)
        storeDisparity(disparity);
    else
        refuse(QObject::tr("The disparity must be greater than 0"));
    notifySettingsChanged();
}

QString SetStereoMode::getStereoModeName(int mode) const
{
    for (const auto& [name, value] : m_StereoModes)
        if (value == mode)
            return name;
    return {};
}

void SetStereoMode::storeMode(int mode)
{
    zebSettings()->setValue(ModeKey, unsigned(mode));
    mp_Mode->setDefaultParameterForDefaultGUI(getStereoModeName(mode));
}

void SetStereoMode::storeDisparity(double disparity)
{
    zebSettings()->setValue(DisparityKey, disparity);
    mp_Disparity->setDefaultParameterForDefaultGUI(QString::number(disparity));
}

} // namespace zeb::commands::scene
