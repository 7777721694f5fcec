/*
 * Tests the settings commands, the settings window and the plane element by what ends up in
 * storage. The stored settings are read as one line of text, so a single comparison shows what a
 * command has changed and what it has left alone. Commands with a bad value must store nothing and
 * send no event. The plane is followed from its creation through a saved project and back.
 */
#include "kernel/main/window/settingsview.h"
#include "module_indentation/elements/sceneindentationplane.h"
#include "module_indentation/tests/fixtures.h"

#include <QCheckBox>
#include <QLabel>

namespace zeb::indentation {
namespace {

using namespace fixtures;
using namespace testing;
using zeb::main::ModuleManager;
using zeb::scene::indentation::SceneIndentationPlane;

struct SettingsTest : JobTest
{
    /// The values of all seven keys.
    static QString getStored()
    {
        // Seven values have six blanks between them, so six blanks alone mean that no key is set.
        // A list stands in brackets, which tells an empty one, [], from one that was never stored.
        QStringList values;
        for (const char* key : {"showonlylastrefineresult", "numberofindentationresultsstored",
                                "indentationlistenenabled", "indentationlisteningport", "indentationclients",
                                "indentationbonjourdiscovery", "indentationsimplifyclientlist"}) {
            const QVariant value = zebSettings()->value(QString("settings/") + key);
            values << (value.type() == QVariant::StringList ? '[' + value.toStringList().join('|') + ']'
                                                            : value.toString());
        }
        return values.join(' ');
    }
    static QString getShown(const char* command)
    {
        QStringList texts;
        // These are the values that the command's form starts with, taken from its first parameter
        // set.
        for (const auto* parameter : ModuleManager::getCommand(command)->getParameterSets().front().getParameterList())
            texts << parameter->getDefaultParameterForDefaultGUI();
        return texts.join(';');
    }
};

TEST_F(SettingsTest, AreStoredWhenAllAreValid)
{
    // Nothing is stored yet, so the forms show the built-in defaults.
    EXPECT_EQ(getShown("setindentationsettings"), "1;50");
    EXPECT_EQ(getShown("setnetworksettings"), "1;65432;;1;0");
    int changes = 0;
    const Listener listener(zeb::events::SETTINGS_CHANGED, [&](const auto*) { ++changes; });
    // The steps build on one another: the expected text also holds what earlier commands have
    // stored, so their order matters. A null message marks a command that has to succeed.
    const struct
    {
        const char* command;
        const char* stored;
        const char* message;
    } steps[] = {
        {"setindentationsettings(1,0)", "      ", "The number to store results must be -1 or greater then zero"},
        {"setindentationsettings(0,-2)", "      ", "The number to store results must be -1 or greater then zero"},
        {"setindentationsettings(0,many)", "      ", "Parameter failure"},
        {"setindentationsettings(0,-1)", "false -1     ", nullptr},
        {"setindentationsettings(1,1)", "true 1     ", nullptr},
        {"setnetworksettings(1,65536,[],1,0)", "true 1     ", "The listening port must between 1 and 65535"},
        {"setnetworksettings(0,0,[a],0,1)", "true 1     ", "The listening port must between 1 and 65535"},
        {"setnetworksettings(maybe,1,[a],0,1)", "true 1     ", "Parameter failure"},
        {"setnetworksettings(1,65535,[a,\"b,c\"],0,1)", "true 1 true 65535 [a|b,c] false true", nullptr},
        {"setnetworksettings(0,1,[],1,0)", "true 1 false 1 [] true false", nullptr},
        // What is left out stays.
        {"setnetworksettings(1,2)", "true 1 true 2 [] true false", nullptr},
        {"setnetworksettings(1,2,[a:1, [::1]:2])", "true 1 true 2 [a:1|[::1]:2] true false", nullptr},
    };
    int expectedChanges = 0;
    for (const auto& [command, stored, message] : steps) {
        run(command);
        EXPECT_EQ(getStored(), stored) << command;
        EXPECT_THAT(takeConsole(), message ? HasSubstr(message) : HasSubstr("")) << command;
        // A success adds one expected event, a refusal none. The sum is updated inside the
        // assertion, which evaluates its arguments once.
        EXPECT_EQ(changes, expectedChanges += !message) << command;
    }
    // The forms now show what is stored in place of the defaults, with the list as text between
    // commas.
    EXPECT_EQ(getShown("setindentationsettings"), "1;1");
    EXPECT_EQ(getShown("setnetworksettings"), "1;2;a:1, [::1]:2;1;0");
}

TEST_F(SettingsTest, TheNetworkPageCanBeAppliedWithAnEmptyList)
{
    run("setnetworksettings(1,65432,[],1,0)");
    zeb::main::SettingsView view;
    view.open("Global");
    const auto labels = view.findChildren<QLabel*>();
    const auto label =
        std::find_if(labels.begin(), labels.end(), [](const QLabel* each) { return each->text() == "Listen"; });
    ASSERT_NE(label, labels.end());
    // The box is reached through the label that belongs to it. Casting to a reference throws if
    // the buddy is of another type, which fails the test.
    dynamic_cast<QCheckBox&>(*(*label)->buddy()).click();
    view.accept();
    EXPECT_FALSE(view.isVisible());
    // The two leading blanks belong to the indentation keys, which are still unset. The click has
    // turned listening off, and the empty list is still stored as [].
    EXPECT_EQ(getStored(), "  false 65432 [] true false");
}

TEST_F(SettingsTest, AnIndentationPlaneIsAddedPlacedAndStored)
{
    EXPECT_TRUE(run("addindentationplane"));
    EXPECT_TRUE(run("addindentationplane"));
    // Looks the plane up anew on each call, since a pointer from before the project is cleared and
    // loaded must not be used afterwards. An element of another type gives null.
    const auto find = [&](const char* name) {
        return dynamic_cast<SceneIndentationPlane*>(m_Scene->getSceneElement(name).get());
    };
    ASSERT_TRUE(find("IndentationPlane"));
    EXPECT_EQ(m_Scene->getSceneElementsOfType(SceneIndentationPlane::TypeName).size(), 2u);
    EXPECT_EQ(find("IndentationPlane")->getPlane().constant, 0);
    EXPECT_EQ(find("IndentationPlane")->getPlane().normal, Vector4(0, 0, 1, 0));
    EXPECT_FALSE(find("IndentationPlane")->isReparentable());
    const auto isGrey = [] { return zeb::main::ModuleManager::getCommand("addindentationplane")->isCommandDisabled(); };
    // Adding a plane changes the tree, so the command has to be off while the structure is locked.
    m_Scene->structureLock();
    EXPECT_TRUE(isGrey());
    m_Scene->structureUnlock();
    EXPECT_FALSE(isGrey());

    find("IndentationPlane")->setTransformMatrix(Matrix4::createTranslation(0, 0, 5));
    // The constant is the distance from the origin along the normal: (0, 0, 5) times (0, 0, 1)
    // gives 5.
    EXPECT_EQ(find("IndentationPlane")->getPlane().constant, 5);
    ASSERT_TRUE(save("a.zebproject"));
    // The colour is read from the saved entry itself, so a loader that repeats a mistake of the
    // writer cannot hide it.
    const QByteArray tree = readEntry(path("a.zebproject"), "scenetree.xml");
    EXPECT_THAT(tree.toStdString(), HasSubstr("<planeColor r=\"0\" g=\"230\" b=\"230\"/>"));
    // Without this, the plane from before could be found instead of the loaded one.
    clear();
    ASSERT_TRUE(load("a.zebproject"));
    ASSERT_TRUE(find("IndentationPlane"));
    EXPECT_EQ(find("IndentationPlane")->getPlane().constant, 5);
}

} // namespace
} // namespace zeb::indentation
