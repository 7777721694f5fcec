/*
 * Offers the stereo mode and the disparity as two fields of one settings command. Both get a write
 * function of their own that checks the value and stores it or reports it, so a bad value in one
 * does not hold back the other. The constructor ends by replacing unusable stored values with the
 * defaults.
 */
#include "module_scene/commands/settings/setstereomode.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "module_scene/modulescene.h"
#include "module_scene/scenesettings.h"

using namespace zeb::main;
using namespace zeb::scene::settings;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<SetStereoMode>();

} // namespace

SetStereoMode::SetStereoMode()
    : StoredSettingsCommand(new CommandDescriptor(QObject::tr("Sets the stereo mode"), "setstereomode"),
                            QObject::tr("Scene"), 20, QObject::tr("The stereo mode to render the scene"),
                            QObject::tr("Stereo options"))
    , m_Mode(add(StereoMode, QObject::tr("Stereo Mode"), QObject::tr("The stereo mode to render the scene")))
{
    m_LogsRefusals = true;
    // This list also decides which modes are valid: a number without a text here, such as 3, has
    // an empty name and is turned down below.
    m_Mode.showChoices({{"None", 0}, {"Red/Cyan", 1}, {"Red/Blue", 2}});
    // One is stored without the other.
    m_Mode.write = [this](int mode) {
        if (getStereoModeName(mode).isEmpty())
            zeb::log::warn("Invalid colorname specified");
        else
            StereoMode.write(mode);
    };
    auto& disparity = add(StereoDisparity, QObject::tr("Disparity"), QObject::tr("The disparity of the view"));
    disparity.showSlider(0, 10, 0.1);
    disparity.write = [](double value) {
        if (value > 0)
            StereoDisparity.write(value);
        else
            refusePart(QObject::tr("The disparity must be greater than 0"));
    };

    // Has to follow showChoices(), since the names come from the choices.
    if (getStereoModeName(StereoMode.read()).isEmpty())
        StereoMode.write(StereoMode.defaultValue);
    // The negated form also catches NaN, for which a plain test for "below 0" would be false.
    if (!(StereoDisparity.read() >= 0))
        StereoDisparity.write(StereoDisparity.defaultValue);
}

} // namespace zeb::commands::scene
