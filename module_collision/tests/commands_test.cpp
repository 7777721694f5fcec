/*
 * Runs the commands of the collision module as text or through their buttons and checks the state
 * of the handler, the console and the log. The fixture builds steps that can be told apart by the
 * name of their group, and takes console lines away as it reads them, so that each check sees only
 * what came since. Several tests walk through a table of inputs.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/window/settingsview.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/elements/scenecollision.h"
#include "module_collision/tests/fixtures.h"
#include "module_project/projectsettings.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/scenelocker.h"
#include "tests/support/commandaction.h"

#include <QComboBox>
#include <QLineEdit>

namespace zeb::collision {
namespace {

using namespace zeb::collision::fixtures;
using namespace zeb::scene;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::main::ModuleManager;
using zeb::project::ProjectSettings;
using zeb::scene::collision::SceneCollision;
using zeb::test::actionOf;

struct CommandsTest : ContactTest
{
    /// The name of the only group tells the step.
    void addSteps(const ModelHandle& plate, int count)
    {
        // Step t touches face 10 * t, so five steps use the faces 0, 10, 20, 30 and 40. Other
        // models get an empty step, as they have no regions here.
        for (int t = 0; t < count; ++t)
            m_Handler->appendTimeStep(m_Handler->getCollisionGroups(), {{plate.get(), {regionOf(plate, {10 * t})}}});
        m_Handler->syncTimeT();
    }
    static Region regionOf(const ModelHandle& plate, const std::vector<int>& faces)
    {
        return {facesOf(plate, faces), {}};
    }
    static QStringList takeLines() { return QString::fromStdString(takeConsole()).split('\n', Qt::SkipEmptyParts); }
    static QStringList takeProblems() { return takeLines().filter(QRegularExpression("^(?!Saved: )")); }
    QString namesOfSteps(const ModelHandle& plate) const
    {
        const CollisionGroupsPtr groups = m_Handler->getCollisionGroup(plate.get());
        QString names;
        // Each step must have at least one group. The result has one character a step only for
        // names of one digit, that is up to ten steps, and the deletion test counts on its length.
        for (unsigned long t = 0; t < groups->getCollisionTimes(); ++t)
            names += (*groups->getCollisionGroupTimeT(t))[0]->getName();
        return names;
    }
    static std::string logOf(const QString& command)
    {
        return zeb::test::logOf([&] { run(command); });
    }
};

TEST_F(CommandsTest, AllCommandsAndTheElementTypeAreRegistered)
{
    for (const char* name :
         {"showcollisionviewer", "setcollisionhandler", "setcollisiongroupsettings", "setrealtimecollision",
          "hidecollision", "deletetimesteps", "activatecollision", "setelementtimestepcolor",
          "createtimestepfromselection", "deletefacesfromtimesteps", "selectcollision", "subordinateFaces",
          "checkgroupintegrity", "exportcollisiondata", "showtimestep"})
        EXPECT_TRUE(ModuleManager::getCommand(name)) << name;
    EXPECT_FALSE(ModuleManager::getCommand("showoctree"));
    const ElementHandle element = SceneElementFactory::getInstance()->createElement("Collision");
    ASSERT_TRUE(element);
    EXPECT_EQ(element->getTypeName(), "Collision");
}

TEST_F(CommandsTest, TheButtonSwitchesDetectionAndTheStringPublishesItsState)
{
    QAction* const button = actionOf("activatecollision");
    button->setChecked(false);
    button->trigger();
    EXPECT_TRUE(m_Handler->getCollisionActivation());
    EXPECT_EQ(button->toolTip(), "Deactivate collision calculation (Ctrl+C, Ctrl+A)");
    m_Handler->setCollisionActivation(false);
    run("activatecollision");
    EXPECT_TRUE(m_Handler->getCollisionActivation());
    button->trigger();
    EXPECT_FALSE(m_Handler->getCollisionActivation());
    EXPECT_EQ(button->toolTip(), "Activate collision calculation (Ctrl+C, Ctrl+A)");
}

TEST_F(CommandsTest, RangesOfStepsAreDeletedOrRefused)
{
    run("deletetimesteps");
    EXPECT_THAT(takeLines(), ElementsAre("no scene elements"));
    const ModelHandle plate = addPlate("A");
    // (2,2) deletes just step 2, while (0,4) or no arguments delete all five. A row with a console
    // line is a refusal, which must keep every step.
    const struct
    {
        const char* arguments;
        QString left;
        QStringList console;
    } cases[] = {{"", "", {}},
                 {"(0,4)", "", {}},
                 {"(2,2)", "0134", {}},
                 {"(1.5,3)", "034", {}},
                 {"(0,5)", "01234", {" \"to\" value is larger then timesteps available"}},
                 {"(-1,2)", "01234", {"\"from\" value can not be less then 0"}},
                 {"(3,1)", "01234", {"\"from\" value can not be larger than \"to\" value"}},
                 {"(one,2)", "01234", {"Parameter failure"}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.arguments);
        m_Handler->deleteAllTimesteps();
        addSteps(plate, 5);
        // Adding the steps may have marked the scene as changed; the flag is cleared so that it
        // tells of the command alone.
        m_Scene->setChanged(false);
        const std::string log = logOf(QString("deletetimesteps") + each.arguments);
        EXPECT_EQ(namesOfSteps(plate), each.left);
        EXPECT_EQ(takeLines(), each.console);
        EXPECT_EQ(m_Scene->isChanged(), each.console.empty());
        // For 0134 this is 5 - 4 = 1, so the log must say "deleted 1 from 5 timesteps"; after a
        // refusal no such line may appear.
        const std::string result = "deleted " + std::to_string(5 - each.left.size()) + " from 5 timesteps";
        EXPECT_EQ(log.find(result) != log.npos, each.console.empty()) << log;
    }

    // The last row was a refusal, so all five steps are still there for the locked handler to
    // keep.
    m_Handler->lock();
    run("deletetimesteps");
    m_Handler->unLock();
    EXPECT_EQ(namesOfSteps(plate), "01234");
    EXPECT_EQ(takeLines().size(), 1);
    {
        const SceneLocker locker(m_Scene.get(), SceneLocker::LOCK_STRUCTURE);
        EXPECT_FALSE(actionOf("deletetimesteps")->isEnabled());
    }
    EXPECT_TRUE(actionOf("deletetimesteps")->isEnabled());
}

TEST_F(CommandsTest, HidingFollowsTheFocusAndTreatsATrajectoryGroupAsOne)
{
    struct TrajectoryGroup : zeb::scene::fixtures::PlainElement
    {
        QString getTypeName() const override { return "Trajectorygroup"; }
    };
    SceneVCGModel *const a = addPlate("A").get(), *const b = addPlate("B").get();
    const auto display = [](const SceneElement* model) {
        return model->findFirstChildOfType(SceneCollision::TypeName, false);
    };
    const auto state = [&] {
        // The digits tell whether the contacts of A and of B are shown: 10 means A's are and B's
        // are not.
        QString text = QString::number(display(a)->isVisible()) + QString::number(display(b)->isVisible());
        const QAction* const entry = actionOf("hidecollision", 1);
        return text + (entry->isChecked() ? " checked" : "") + (entry->isEnabled() ? "" : " grey");
    };

    m_Scene->setFocus(a);
    actionOf("hidecollision")->trigger();
    EXPECT_EQ(state(), "01 checked");
    // Showing A's contacts by other means must take the check off the entry; B's do not matter
    // while A has the focus.
    display(a)->setVisible(true);
    EXPECT_EQ(state(), "11");
    display(b)->setVisible(false);
    EXPECT_EQ(state(), "10");
    run("selectsceneelements([A,B])");
    // Throws away what the selection printed, so that the message below can only come from
    // hidecollision.
    takeConsole();
    run("hidecollision");
    EXPECT_EQ(state(), "10 grey");
    EXPECT_THAT(takeConsole(), HasSubstr("Select one model"));

    auto* const group = new TrajectoryGroup;
    m_Scene->addElement(group);
    // B hangs below A, not directly below the group, and must still follow it. One shown and one
    // hidden leave the entry unchecked, so the first run hides both and the second shows both.
    group->addChild(a, true);
    a->addChild(b, true);
    m_Scene->setFocus(group);
    EXPECT_EQ(state(), "10");
    run("hidecollision");
    EXPECT_EQ(state(), "00 checked");
    run("hidecollision");
    EXPECT_EQ(state(), "11");
}

TEST_F(CommandsTest, SelectingSaysWhatIsWrong)
{
    addPlate("A");
    m_Handler->syncTimeT();
    m_Scene->addElement(new zeb::scene::fixtures::PlainElement);
    // Index 200 is the first invalid one and 199 the last valid one. The latter fails later, for
    // want of any step, which the message shows as -1.
    for (const char* arguments : {"B,0", "Plain,0", "A,200", "A,199", "A,first"})
        run(QString("selectcollision(%1)").arg(arguments));
    EXPECT_THAT(takeLines(),
                ElementsAre("Element with name 'B' was not found", "Sceneelement is not a model",
                            "Given face index is invalid",
                            "Didn't found any collisiongroups for element 'A' in timestep -1", "Parameter failure"));
}

TEST_F(CommandsTest, AnOverlayColorNeedsAModelAStepAndAColor)
{
    addSteps(addPlate("A"), 2);
    run("addclippingplane");
    // One thing is wrong in each: 256 is just above the range, step 2 just past the steps 0 and 1,
    // and a clipping plane is an element but no model.
    for (const char* arguments : {"A,1,256,0,0", "A,2,0,0,0", "ClippingPlane,0,0,0,0"})
        run(QString("setelementtimestepcolor(%1)").arg(arguments));
    EXPECT_THAT(takeLines(), ElementsAre("Color values can only be set between 0 and 255", "timestep not valid",
                                         "This is no valid model"));
}

TEST_F(CommandsTest, TheIntegrityCheckCountsConnectedRegions)
{
    const ModelHandle plate = addPlate("A");
    const CollisionGroupsPtr groups = m_Handler->getCollisionGroup(plate.get());
    // The same faces 0 and 22 count as connected without face adjacency and as two regions with
    // it. An empty group counts as stable.
    const struct
    {
        std::vector<int> faces;
        bool faceAdjacency;
        const char* line;
    } cases[] = {{{}, false, "simple integrity is stable"},
                 {{0, 22}, false, "simple integrity is stable"},
                 {{0, 22}, true, "2 not adjacent groups found"},
                 // A patch, and a comb whose teeth come before its back.
                 {{0, 60, 64, 68, 80, 81, 82, 83, 84, 85, 86, 87, 88, 89}, false, "2 not adjacent groups found"}};
    // In the last row the teeth 60, 64 and 68 are met before the faces 80 to 89 join them, so
    // regions begun apart have to be merged to arrive at 2.
    for (const auto& each : cases) {
        // The step goes straight into the groups of the only model; with a second one the numbers
        // of steps would differ.
        groups->reset();
        GroupList step;
        // This group is never highlighted; its scattered faces would show if the check looked at
        // more than the highlighted group.
        step.append(std::make_unique<CollisionGroup>(0, false, regionOf(plate, {120, 150, 199})));
        CollisionGroup* const group =
            step.append(std::make_unique<CollisionGroup>(1, each.faceAdjacency, regionOf(plate, each.faces)));
        groups->addCollisionGroupsAndIncTimeT(std::move(step));
        EXPECT_THAT(logOf("checkgroupintegrity"), testing::Not(HasSubstr("checkgroupintegrity:")));
        group->setHighlighted(true);
        EXPECT_THAT(logOf("checkgroupintegrity"), HasSubstr(each.line));
    }
}

TEST_F(CommandsTest, TheExportFollowsItsModeAndFailsWhenItCannotWrite)
{
    addPlate("B");
    addSteps(addPlate("A"), 2);
    const auto exported = [&](const QString& element, const QString& name, int mode) {
        const std::string log = logOf(QString("exportcollisiondata(%1%2,%3)").arg(element, path(name)).arg(mode));
        QFile file(path(name));
        // Opening the file is part of the check: the log must report an export exactly when there
        // is a file to read, and the bytes are read from it below.
        EXPECT_EQ(log.find("Timesteps exported to: ") != log.npos, file.open(QIODevice::ReadOnly)) << log;
        return file.isOpen() ? file.readAll() : QByteArray();
    };
    EXPECT_EQ(exported("", "0.csv", 0).count('\n'), 2);
    EXPECT_EQ(exported("", "1.csv", 1).count('\n'), 3);
    EXPECT_EQ(exported("B,", "b.csv", 1).count('\n'), 1);
    EXPECT_NE(exported("", "2.csv", 2), exported("", "0.csv", 0));
    EXPECT_EQ(exported("", "3.csv", 3).count('\n'), exported("", "2.csv", 2).count('\n') + 1);
    EXPECT_THAT(takeProblems(), IsEmpty());

    // Only the unknown mode writes nothing; the odd ending and the unknown element are reported,
    // yet a file is still written.
    EXPECT_EQ(exported("", "4.csv", 4), "");
    EXPECT_EQ(exported("", "1.CSV", 1).count('\n'), 3);
    EXPECT_EQ(exported("C,", "c.csv", 1).count('\n'), 1);
    EXPECT_THAT(takeProblems(), ElementsAre("Invalid mode selected.", "Filename does not end with .csv",
                                            "Element 'C' does not exists."));
    takeLines();
    EXPECT_EQ(exported("", "missing/1.csv", 1), "");
    EXPECT_THAT(logOf(QString("exportcollisiondata(,%1,0,99)").arg(path("none.csv"))), HasSubstr("does not exist"));
    EXPECT_FALSE(QFile::exists(path("none.csv")));
    EXPECT_FALSE(run(QString("exportcollisiondata(%1,1)").arg(path("missing/1.csv"))));
    EXPECT_THAT(takeLines().join('\n').toStdString(), HasSubstr("missing/1.csv"));
}

TEST_F(CommandsTest, UserSettingsAreStoredAndTakeEffect)
{
    run("setcollisiongroupsettings(0,true)");
    run("setrealtimecollision(0,150)");
    run("setrealtimecollision(1,half)");
    run("setrealtimecollision(1,0)");
    run("setcollisionhandler(octree kdtree threaded pool list global,-0.1)");
    EXPECT_THAT(takeLines(), ElementsAre("Parameter failure", "At least 1 % of the points must be tested",
                                         "The distance cannot be below 0"));
    EXPECT_FALSE(CollisionGroups::calculatesPredecessors());
    EXPECT_TRUE(CollisionGroups::usesFaceAdjacency());
    // Realtime detection starts switched on, so this shows that the first call turned it off and
    // that the refused ones with 1 did not turn it on again.
    EXPECT_FALSE(m_Handler->getRealTimeActivation());
    EXPECT_EQ(zebSettings()->value("settings/realtimecollisionpoints").toInt(), 150);
    run("setrealtimecollision(1,50)");
    EXPECT_TRUE(m_Handler->getRealTimeActivation());
}

TEST_F(CommandsTest, TheSettingsPageShowsThePresentProject)
{
    const auto shown = [] {
        zeb::main::SettingsView view;
        view.open("Settings");
        // The box is known by having bruteforce as its first entry, and the distance stands in the
        // line edit beside it.
        for (const QComboBox* box : view.findChildren<QComboBox*>())
            if (box->findText("bruteforce") == 0)
                return box->currentText() + ' ' + box->parentWidget()->findChild<QLineEdit*>()->text();
        return QString();
    };
    const QString byDefault = CollisionTypes::DefaultHandlerName;
    const CollisionHandler* const algorithm = CollisionTypes::getInstance()->getChoosenHandler();
    zeb::scene::fixtures::EventRecorder changes{events::SETTINGS_CHANGED};
    // The first has the wrong case, the second a decimal comma, which splits the distance into two
    // arguments.
    for (const char* refused : {"Bruteforce,0.5", "bruteforce,0,5"}) {
        run(QString("setcollisionhandler(%1)").arg(refused));
        EXPECT_THAT(takeLines(), ElementsAre("The supplied parameter is not supported. Please use help to see all "
                                             "available handlers."));
        EXPECT_EQ(CollisionTypes::getInstance()->getChoosenHandler(), algorithm);
        EXPECT_THAT(changes.take(), IsEmpty());
        EXPECT_EQ(shown(), byDefault + " 0.2");
    }

    m_Scene->setChanged(false);
    run("setcollisionhandler(bruteforce,0.5)");
    EXPECT_NE(CollisionTypes::getInstance()->getChoosenHandler(), algorithm);
    EXPECT_EQ(changes.take().size(), 1u);
    EXPECT_TRUE(m_Scene->isChanged());

    ASSERT_TRUE(save("settings.zebproject"));
    // Clearing must bring back the default; only then does loading prove that handler and distance
    // came from the file.
    clear();
    EXPECT_EQ(shown(), byDefault + " 0.2");
    ASSERT_TRUE(load("settings.zebproject"));
    EXPECT_EQ(shown(), "bruteforce 0.5");

    // Without a distance the command falls back to 0.2 in a reset project, but further down it
    // keeps the one set before.
    ProjectSettings::getInstance()->reset();
    run("setcollisionhandler(bruteforce)");
    EXPECT_EQ(shown(), "bruteforce 0.2");

    run("setcollisionhandler(bruteforce,0.16666666666666666)");
    run("setcollisionhandler(bruteforce)");
    // Compared exactly: all 17 digits must survive being stored and read again.
    EXPECT_EQ(ProjectSettings::getInstance()->getValue("collisiondistance", 0), 1 / 6.0);
}

} // namespace
} // namespace zeb::collision
