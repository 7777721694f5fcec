/*
 * Sends settings commands as text and drives the settings view, then checks what reaches
 * zebSettings, what a command offers as its default and how often SETTINGS_CHANGED is raised. The
 * stored values are the shared state: commands and view write them, and newly built commands read
 * them and replace what they can't use. Each test therefore starts from cleared settings, and the
 * recorder is emptied between steps so that a count belongs to one action.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/window/settingsview.h"
#include "module_scene/commands/settings/setbackgroundcolor.h"
#include "module_scene/commands/settings/setstereomode.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"
#include "module_scene/tree/measuresystem.h"

#include <QComboBox>
#include <QSlider>

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::commands::scene;
using zeb::main::Command;
using zeb::main::ModuleManager;
using zeb::util::MeasureSystem;

const QStringList StereoKeys{"stereomode", "stereodisparity"};
const QStringList SpeedKeys{"wheelspeed", "leftrightspeed", "rightspeed", "midspeed"};
const QStringList ColorKey{"scenedefaultbackgroundcolor"};
const QStringList SystemKey{"metricsystem"};

// Values follow the order of the keys. An absent key adds an empty text, so its separator remains.
QString storedFor(const QStringList& keys)
{
    QStringList values;
    for (const QString& key : keys)
        values << zebSettings()->value("settings/" + key).toString();
    return values.join(' ');
}

QString shownBy(Command& command)
{
    QStringList texts;
    for (const auto* parameter : command.getParameterSets().front().getParameterList())
        texts << parameter->getDefaultParameterForDefaultGUI();
    return texts.join(' ');
}

struct SettingsCommandsTest : ProgramTest
{
    EventRecorder changes{zeb::events::SETTINGS_CHANGED};

    SettingsCommandsTest() { zebSettings()->clear(); }
};

TEST_F(SettingsCommandsTest, ValidValuesAreStoredAndOthersLeaveWhatWasThere)
{
    // The steps build on each other, so their order matters. After (1,2.5), the command (3,1) has
    // its mode refused but its disparity stored, giving "1 1"; (2,0) then stores mode 2 and keeps
    // disparity 1. A value that can't be parsed, as in (0,wide), stops the whole command: nothing
    // is stored and no event is raised.
    const struct
    {
        const char* command;
        QStringList keys;
        QString stored;
        // Events per command, not per value: four speeds written together raise one.
        std::size_t changes;
        QStringList messages;
    } steps[] = {{"setstereomode(1,2.5)", StereoKeys, "1 2.5", 1, {}},
                 {"setstereomode(3,1)", StereoKeys, "1 1", 1, {"Invalid colorname specified"}},
                 {"setstereomode(2,0)", StereoKeys, "2 1", 1, {"The disparity must be greater than 0"}},
                 {"setstereomode(0,wide)", StereoKeys, "2 1", 0, {"Parameter failure"}},
                 {"settransformspeed(150,0,50,500)", SpeedKeys, "150 0 50 500", 1, {}},
                 {"settransformspeed(1,2,fast,4)", SpeedKeys, "150 0 50 500", 0, {"Parameter failure"}},
                 {"settransformspeed(1,2)", SpeedKeys, "150 0 50 500", 0, {"Parameter failure"}},
                 {"setbackgroundcolor(#80102030)", ColorKey, "#102030", 1, {}},
                 {"setbackgroundcolor(red)", ColorKey, "#ff0000", 1, {}},
                 {"setbackgroundcolor(reddish)", ColorKey, "#ff0000", 0, {"Parameter failure"}},
                 {"measuresystem(0)", SystemKey, "0", 1, {}},
                 {"measuresystem(-1)", SystemKey, "0", 0, {"Only 1(metric) or 0(imperial) are valid inputs"}},
                 {"measuresystem(metric)", SystemKey, "0", 0, {"Parameter failure"}}};
    for (const auto& step : steps) {
        SCOPED_TRACE(step.command);
        run(step.command);
        EXPECT_EQ(storedFor(step.keys), step.stored);
        EXPECT_EQ(changes.take().size(), step.changes);
        EXPECT_EQ(takeWarnings() + takeConsole(), step.messages);
    }
    EXPECT_EQ(shownBy(*ModuleManager::getCommand("setstereomode")), "Red/Blue 1");
    EXPECT_EQ(shownBy(*ModuleManager::getCommand("setbackgroundcolor")), "#ff0000");
    EXPECT_EQ(shownBy(*ModuleManager::getCommand("measuresystem")), "Imperial system");
    EXPECT_EQ(MeasureSystem::getInstance()->getMeasureExtension(), "inch");
}

TEST_F(SettingsCommandsTest, InvalidStoredValuesAreRepairedAtTheStart)
{
    // The default 0.6 passes through a float, so it is stored as 0.6000000238418579. The second
    // row holds usable values, which must stay as written: navy does not become a hex code.
    const struct
    {
        QVariant mode, disparity, color;
        QString shown, stored;
    } cases[] = {{7, -2, "no colour", "None 0.6 #4c4c4c", "0 0.6000000238418579 #4c4c4c"},
                 {2, 0, "navy", "Red/Blue 0 navy", "2 0 navy"}};
    for (const auto& start : cases) {
        zebSettings()->setValue("settings/stereomode", start.mode);
        zebSettings()->setValue("settings/stereodisparity", start.disparity);
        zebSettings()->setValue("settings/scenedefaultbackgroundcolor", start.color);
        // The constructors do the reading and repairing, so the settings must be written before
        // this point.
        SetStereoMode stereo;
        SetBackgroundColor background;
        EXPECT_EQ(shownBy(stereo) + ' ' + shownBy(background), start.shown);
        EXPECT_EQ(storedFor(StereoKeys + ColorKey), start.stored);
    }
}

TEST_F(SettingsCommandsTest, TheSettingsViewStoresWhatWasChangedAndAnnouncesItOnce)
{
    run("setstereomode(0,0.6)");
    run("measuresystem(0)");
    changes.take();
    zeb::main::SettingsView view(nullptr);
    view.open("Global");
    // A box that isn't editable ignores a text it doesn't list, so both choices can be tried on
    // each box without knowing which is which.
    for (QComboBox* box : view.findChildren<QComboBox*>())
        for (const char* choice : {"Red/Cyan", "Metric system"})
            box->setCurrentText(choice);
    const QList<QSlider*> sliders = view.findChildren<QSlider*>();
    // The range identifies the speed sliders; the first match has to be the wheel speed, because
    // 30 is expected in that place below.
    const auto isSpeed = [](const QSlider* slider) { return slider->minimum() == 1 && slider->maximum() == 200; };
    const auto wheel = std::find_if(sliders.begin(), sliders.end(), isSpeed);
    ASSERT_NE(wheel, sliders.end());
    (*wheel)->setValue(30);
    view.accept();

    EXPECT_EQ(storedFor(StereoKeys + SpeedKeys + SystemKey), "1 0.6 30 100 100 100 1");
    EXPECT_FALSE(zebSettings()->contains("settings/scenedefaultbackgroundcolor"));
    EXPECT_EQ(MeasureSystem::getInstance()->getMeasureExtension(), "mm");
    EXPECT_EQ(changes.take().size(), 1u);
}

} // namespace
} // namespace zeb::scene
