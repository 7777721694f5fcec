/*
 * Runs the path commands from start to end and checks the events around them, the steps they
 * leave, their messages and that their locks are released. Short runs are called directly. For
 * stopping, waiting and saving, a long run is started on another thread and watched through its
 * future, while the test thread presses stop, changes the scene or holds locks. After a run that
 * failed or was stopped, expectNextRunWorks shows by a short one that nothing has stayed behind.
 * The last tests follow the settings from command to run and into the forms.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/command/commandprogress.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/running/calculation.h"
#include "module_collision/collisionevents.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_project/tests/useranswers.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/trajectorysettings.h"
#include "module_trajectory/tests/panelfixture.h"
#include "module_trajectory/tests/shapes.h"
#include "module_trajectory/trajectoryevents.h"

#include <QDockWidget>
#include <QSlider>

#include <gmock/gmock.h>

#include <future>

using namespace zeb::events;
using namespace zeb::main;
using namespace zeb::project::fixtures;
using namespace zeb::trajectory;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// From x = 0 to x = 4 with steps of length 1, the start included: 0, 1, 2, 3, 4.
const QString FivePoints = "starttrajectory(cube,1,[0,0,5,4,0,5])";
// The same triangle at z = 5 and z = 9. FiveTriangles is built from this string, so it has to stay
// above it; with steps of length 1 the way of 4 again gives 5 steps.
const QString TwoTriangles = "[0,0,5,2,0,5,1,2,5,0,0,9,2,0,9,1,2,9]";
const QString FiveTriangles = "starttriangletrajectory(cube,1," + TwoTriangles + ",0,0,0,0)";
/// With contacts in every step, and far more of them than a test would wait for.
const QString Endless = "starttrajectory(cube,0.00001,[-25,0,1.5,25,0,1.5])";

class Run : public ProjectTest
{
protected:
    void SetUp() override
    {
        ProjectTest::SetUp();
        addScene();
        m_Contacts->setCollisionActivation(true);
    }
    // A detection may still run in the background, so it has to end before the base class takes
    // the project down.
    void TearDown() override
    {
        m_Contacts->waitForDetections();
        ProjectTest::TearDown();
    }

    void addScene()
    {
        setProjectSetting("collisiondistance", 0.8);
        m_Scene->addElement(fixtures::makeSheet().makeModel("sheet").get());
        m_Scene->addElement(fixtures::makeCube().makeModel("cube").get());
        cube()->setTransformMatrix(zeb::math::Matrix4::createTranslation(0, 0, 5));
    }

    ElementHandle cube() const { return m_Scene->getSceneElement("cube"); }
    std::size_t countSteps() const { return m_Handler->getCurrentResult()->getNumberOfSteps(); }
    std::size_t countTimeSteps() const { return m_Contacts->getNumberOfTimeSteps(); }

    // The future of std::async waits in its destructor until the command has ended. Whoever starts
    // a long run must therefore see to it that it is stopped, or the test hangs when the future
    // goes out of scope.
    static std::future<bool> start(const QString& command) { return std::async(std::launch::async, &run, command); }
    std::future<bool> startEndless()
    {
        std::future<bool> running = start(Endless);
        // Returns when the run is well under way, with its lock taken and more than 10 time steps
        // stored. Tests rely on this number when they later expect more than 10 steps.
        EXPECT_TRUE(waitFor([this] { return m_Contacts->isLocked() && countTimeSteps() > 10; }));
        return running;
    }
    /// Whether it has succeeded.
    static bool finish(std::future<bool>& running)
    {
        // Polls with a wait of zero, because get alone would block this thread until the command
        // is done. If the wait is given up the test fails, but get still has to wait for the
        // command.
        EXPECT_TRUE(waitFor([&] { return running.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
        return running.get();
    }
    static void pressStop(const QString& name) { ModuleManager::getCommand(name)->getProgress()->abort(); }

    void expectNothingLocked()
    {
        EXPECT_FALSE(m_Scene->isTransformLocked() || m_Scene->isStructureLocked() || m_Contacts->isLocked());
        EXPECT_FALSE(m_Handler->isTrajectoryCalculationInProgress());
        EXPECT_FALSE(ModuleManager::getCommand("activatecollision")->isCommandDisabled());
        // SetUp has switched the detection on, and a run must leave it that way, however it ended.
        EXPECT_TRUE(m_Contacts->getCollisionActivation());
    }
    // Looks for locks first and then proves with FivePoints that a run starts from scratch: 5
    // steps and 5 time steps, with none left over from the one before.
    void expectNextRunWorks()
    {
        expectNothingLocked();
        EXPECT_TRUE(run(FivePoints));
        EXPECT_EQ(countSteps(), 5u);
        EXPECT_EQ(countTimeSteps(), 5u);
    }

    zeb::collision::Handler* const m_Contacts = zeb::collision::Handler::getInstance();
    TrajectoryHandler* const m_Handler = TrajectoryHandler::getInstance();
};

/// The events around a run, by short names.
class Brackets
{
public:
    Brackets()
    {
        // Both kinds of path share one word, so the same expected text fits both commands. The
        // name is copied into the listener because the map is a temporary that ends with the loop.
        for (const auto& [id, name] : std::map<unsigned long, std::string>{{LOCK_COLLISIONTOOLS, "tools("},
                                                                           {UNLOCK_COLLISIONTOOLS, ")tools"},
                                                                           {PATH_CALCULATION_STARTED, "started"},
                                                                           {SETTINGS_LOCKED, "settings("},
                                                                           {SETTINGS_UNLOCKED, ")settings"},
                                                                           {PATH_AVAILABLE, "path"},
                                                                           {ADVANCEDPATH_AVAILABLE, "path"}})
            m_Listeners.emplace_back(id, [this, name = name](const Event*) { m_Seen += name + ' '; });
        // One kind of event both opens and closes this bracket; the bool it carries tells which.
        m_Listeners.emplace_back(DETECT_COLLISION, [this](const Event* event) {
            m_Seen += *static_cast<const bool*>(event->getData()) ? "detect( " : ")detect ";
        });
    }

    std::string take() { return std::exchange(m_Seen, {}); }

private:
    std::string m_Seen;
    std::list<Listener> m_Listeners;
};

// The settings are locked just for the search, and the path is handed over after they are free
// again but before the tools are. The detect bracket opens after that of the tools and also closes
// after it.
constexpr char WholeRun[] = "tools( started detect( settings( )settings path )tools )detect ";

TEST_F(Run, isAnnouncedInOrderAndUndoneInOneStep)
{
    for (const QString& command : {FivePoints, FiveTriangles}) {
        Brackets brackets;
        ASSERT_TRUE(run(command));
        EXPECT_EQ(brackets.take(), WholeRun);
        EXPECT_EQ(countSteps(), 5u);
        EXPECT_EQ(countTimeSteps(), 5u);
        expectNothingLocked();
        // The cube ends on the last point, or 4 higher, where the second triangle lies above the
        // first.
        EXPECT_EQ(cube()->getCenter(),
                  command == FivePoints ? zeb::math::Vector4(4, 0, 5, 1) : zeb::math::Vector4(0, 0, 9, 1));
        run("undo");
        // Undo moves the cube while the detection is on, which can start one in the background; it
        // has to end before the next command is examined.
        m_Contacts->waitForDetections();
        EXPECT_EQ(cube()->getCenter(), zeb::math::Vector4(0, 0, 5, 1));
    }
}

TEST_F(Run, aRefusalSaysWhyAndLeavesTheFormerResult)
{
    // Nothing is selected here, so the group stays empty; one of the cases below needs it.
    run("addtrajectorygroup");
    ASSERT_TRUE(run(FivePoints));
    const auto triangles = [](const QString& arguments) {
        return "starttriangletrajectory(" + arguments + ",0,0,0,0)";
    };
    // Each case breaks one rule. Seven numbers are no whole points, 21 are no whole triangles, and
    // two equal points have no length. From -1e308 to 1e308 the way is 2e308, more than a double
    // can hold.
    const std::vector<std::pair<QString, std::string>> cases = {
        {"starttrajectory(cube,1,[0,0,5,4,0,5,1])", "You have to enter [x,y,z,x,y,z...]"},
        {"starttrajectory(cube,1,[0,0,5])", "path to short - return"},
        {"starttrajectory(cube,1,[0,0,5,0,0,5])", "Path is to short - aborting!"},
        {"starttrajectory(cube,0,[0,0,5,4,0,5])", "Lambda must be greater than zero."},
        {"starttrajectory(cube,1e-12,[0,0,5,4,0,5])", "Lambda too small!"},
        {"starttrajectory(cube,1,[-1e308,0,5,1e308,0,5])", "Lambda too small!"},
        {"starttrajectory(ball,1,[0,0,5,4,0,5])", "Selected scene element does not exists."},
        {"starttrajectory(ball,1)", "Selected scene element does not exists."},
        {"starttrajectory(cube,-1)", "Lambda must be greater than zero."},
        {"starttrajectory(\"Collision information for cube\",1)", "Scene element is not a model"},
        {"starttrajectory(\"Collision information for cube\",1,[0,0,5,4,0,5])", "Scene element is not a model"},
        {"starttrajectory(TrajectoryGroup,1,[0,0,5,4,0,5])", "The group has no models"},
        {triangles("cube,1,[0,0,5,2,0,5,1,2,5,0,0,9,2,0,9,1,2,9,1,2,3]"), "You have to enter [x,y,z,x,y,z...]"},
        {triangles("cube,1,[0,0,5,2,0,5,1,2,5]"), "You have to enter at least two triangles"},
        {triangles("cube,0," + TwoTriangles), "Lambda must be greater than zero."},
        {triangles("cube,1e-12," + TwoTriangles), "Lambda too small!"},
        {triangles("ball,1," + TwoTriangles), "Scene element selected does not exist"}};
    // Created after the successful run, so it holds no events of that one. A refusal comes before
    // the first event and therefore leaves steps, contacts and locks as they were.
    Brackets brackets;
    for (const auto& [command, message] : cases) {
        SCOPED_TRACE(qPrintable(command));
        run(command);
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_EQ(brackets.take(), "");
        EXPECT_EQ(countSteps(), 5u);
        EXPECT_EQ(countTimeSteps(), 5u);
        expectNothingLocked();
    }
    // The cube alone is left, and a run needs something that it could meet.
    run("removesceneelement(sheet)");
    run(FivePoints);
    EXPECT_THAT(takeConsole(), HasSubstr("more than one model is needed!"));
}

TEST_F(Run, aStartInContactOrBeyondTheWayEndsWithAnEmptyPath)
{
    Brackets brackets;
    run("starttrajectory(cube,1,[0,0,0.4,4,0,5])");
    EXPECT_THAT(takeConsole(), HasSubstr("start position is in collision"));
    EXPECT_EQ(brackets.take(), WholeRun);
    EXPECT_EQ(countSteps(), 0u);
    // The path is empty, but the contacts found at the start are kept as one time step.
    EXPECT_EQ(countTimeSteps(), 1u);
    expectNextRunWorks();

    // Throws away the events of the run that expectNextRunWorks has made.
    brackets.take();
    run("starttrajectory(cube,1,[0,0,5,4,0,5],6)");
    EXPECT_THAT(takeConsole(), HasSubstr("predefined number higher"));
    // The number 6 exceeds the way, so the run ends before the settings are locked. It still
    // reports a path, an empty one, and closes the brackets that it has opened.
    EXPECT_EQ(brackets.take(), "tools( started detect( path )tools )detect ");
    EXPECT_EQ(countSteps(), 0u);
    expectNextRunWorks();

    // The last argument leaves out steps at the beginning: 5 - 2 = 3. The end stays the same, 4
    // above the place to which undo returns.
    for (const auto& [number, steps] : {std::pair{0, 5u}, {2, 3u}}) {
        run(QString("starttriangletrajectory(cube,1,%1,0,0,0,0,%2)").arg(TwoTriangles).arg(number));
        EXPECT_EQ(countSteps(), steps);
        const auto place = cube()->getCenter();
        run("undo");
        EXPECT_EQ(place[2] - cube()->getCenter()[2], 4);
    }
}

TEST_F(Run, oneLineTellsHowItHasEnded)
{
    const QString head = "starttrajectory(cube,0.7,[0,0,5.03,0,0,-5";
    // The cube goes down from 5.03 in steps of 0.7; its 7th step is at 5.03 - 6 * 0.7 = 0.83 and
    // the next would be at 0.13. From there to (5, 0, 5) it is about 6.51, or 9.3 steps, so 10
    // more make the 17. A point given twice adds no step.
    const std::vector<std::pair<QString, std::string>> cases = {
        {FivePoints, "The path was calculated to its last point, in 5 steps."},
        {FiveTriangles, "The path was calculated to its last triangle, in 5 steps."},
        {"starttrajectory(cube,1,[0,0,5,0,0,5,4,0,5])", "The path was calculated to its last point, in 5 steps."},
        {"starttrajectory(cube,0.5,[0,0,2.9,6,0,0.8])", "The path ends less than a step before its last point, after "},
        {head + ",5,0,5])", "The path was calculated to its last point, in 17 steps. It left out point 2."},
        {head + ",0,0,-6,0,0,-7,0,0,5])", "It left out the points 2, 3 and 4."},
        {head + "])", "The path is stuck after 7 steps, on the way to point 2: it meets the obstacle too steeply"}};
    for (const auto& [command, line] : cases) {
        takeConsole();
        ASSERT_TRUE(run(command));
        const std::string console = takeConsole();
        EXPECT_THAT(console, HasSubstr(line));
        EXPECT_EQ(std::count(console.begin(), console.end(), '\n'), 0) << console;
        // The contacts have one time step for each step of the path, and the last of them is in
        // view.
        EXPECT_EQ(countTimeSteps(), countSteps());
        EXPECT_EQ(m_Contacts->getCurrentCollisionTimeT(), countSteps() - 1);
    }
}

TEST_F(Run, theStepInViewStaysWhenTheModelsLeaveIt)
{
    // Otherwise moving the cube by hand would add time steps of its own, which the numbers below
    // do not count on.
    m_Contacts->setCollisionActivation(false);
    // Gives the step that the contacts show, marked when the models no longer stand as in that
    // step. While in sync the path must agree; a step beyond the path's end has no counterpart
    // there and is not compared.
    const auto shown = [this] {
        const unsigned long step = m_Contacts->getCurrentCollisionTimeT();
        if (m_Handler->isSyncWithCollisionEnabled() && step < countSteps())
            EXPECT_EQ(m_Handler->getCurrentResult()->haveModelsLeft(), m_Contacts->haveModelsLeft(step));
        return std::to_string(step) + (m_Contacts->haveModelsLeft(step) ? " (left)" : "");
    };
    const auto shownAfter = [&](const QString& command) {
        EXPECT_TRUE(run(command));
        return shown();
    };
    const auto chosen = [&](unsigned long step) {
        fire(COLLISION_TIMET_CHANGED, &step);
        return shown();
    };
    ASSERT_TRUE(run("createsavepoint(start,[positions])"));
    for (const QString& command : {FivePoints, FiveTriangles}) {
        EXPECT_EQ(shownAfter(command), "4");
        // After undo the cube stands at the start of the path, so step 0 fits and is shown in
        // place of 4.
        EXPECT_EQ(shownAfter("undo"), "0") << "which begins where the model stood";
        EXPECT_EQ(shownAfter("redo"), "4");
        EXPECT_EQ(shownAfter("translate(cube,0,0,3,0)"), "4 (left)");
        EXPECT_TRUE(save("left.zebproject") && load("left.zebproject"));
        EXPECT_EQ(shown(), "4 (left)");
        // Choosing the step in view again puts the models back and so removes the mark.
        EXPECT_EQ(chosen(4), "4");
        ASSERT_TRUE(run("selectsceneelements([sheet,cube])"));
        // Turning both models together keeps their places relative to each other, so the step
        // still fits.
        EXPECT_EQ(shownAfter("rotate(1,2,3,40,0,0)"), "4") << "all were turned together";
        EXPECT_EQ(chosen(2), "2");
        EXPECT_EQ(shownAfter("restoresavepoint(start)"), "0");
        EXPECT_EQ(chosen(2), "2");
        m_Handler->enableSyncWithCollision(false);
        // Without the coupling the contacts go to step 3 while the models stay where step 2 has
        // put them.
        EXPECT_EQ(chosen(3), "3 (left)");
        m_Handler->enableSyncWithCollision(true);
        ASSERT_TRUE(run("restoresavepoint(start)"));
    }

    // Who looks at an older step stays there while others are found.
    EXPECT_EQ(chosen(1), "1");
    // With the detection on, the next move adds a time step after the five of the path, with index
    // 5, but the view stays at 1.
    m_Contacts->setCollisionActivation(true);
    ASSERT_TRUE(run("translate(cube,0,0,7,0)"));
    m_Contacts->waitForDetections();
    EXPECT_EQ(countTimeSteps(), 6u);
    EXPECT_EQ(shown(), "1 (left)");
    EXPECT_EQ(chosen(0), "0");
    EXPECT_EQ(chosen(5), "5");
    // Step 1 had the cube at z = 6 and the move added 7. The path has no step 5, so here the
    // contacts alone bring the cube back to 13.
    EXPECT_EQ(cube()->getCenter()[2], 13);
}

TEST_F(Run, oneWarningNamesADistanceAtWhichNoModelIsCrossedUnseen)
{
    setProjectSetting("collisiondistance", 0.05);
    ASSERT_TRUE(run(FivePoints));
    const std::string console = takeConsole();
    EXPECT_THAT(console, HasSubstr("With a \"set distance\" of 0.05 mm models may pass through each other unseen"));
    EXPECT_THAT(console, HasSubstr("A distance of 0.57 mm would do."));
    // One line break means two lines: the warning and the line that tells how the run has ended.
    EXPECT_EQ(std::count(console.begin(), console.end(), '\n'), 1) << console;
    // The distance that the warning names must itself be enough; if it were rounded down too far,
    // the warning would come again.
    setProjectSetting("collisiondistance", 0.57);
    ASSERT_TRUE(run(FivePoints));
    EXPECT_THAT(takeConsole(), testing::Not(HasSubstr("unseen")));
}

TEST_F(Run, pointsAndLambdaAreTheUsersLengthsAndRadiiThoseOfTheScene)
{
    // One unit of the scene now measures 0.5 for the user, so entered lengths double: the second
    // point lies at x = 2 and z = 10.
    m_Scene->setMeasuring(0.5);
    ASSERT_TRUE(run(FivePoints));
    ASSERT_EQ(countSteps(), 5u);
    EXPECT_EQ(m_Handler->getTrajectoryInfo()->getPoints()[1], zeb::math::Vector4(2, 0, 10, 1));
    // The way is 8 units long in steps of 2. A radius of 4.5 units falls between the distances 4
    // and 6, which gives 3 steps. Taken as the user's length it would be 9, more than the whole
    // way.
    run("starttriangletrajectory(cube,1," + TwoTriangles + ",4.5,0,0,0)");
    EXPECT_EQ(countSteps(), 3u);
    // A step far longer than the way must still end on the last point: 1.23456 * 2 = 2.46912.
    run("starttrajectory(cube,1e9,[0,0,5,1.23456,0,5])");
    EXPECT_NEAR(m_Handler->getTrajectoryInfo()->getPoints().back()[0], 2.46912, 1e-6);
}

TEST_F(Run, anyExceptionReleasesEverythingAndFailsTheCommand)
{
    for (const unsigned long event : {COLLISION_TIMET_CHANGED, PATH_CALCULATION_STARTED, SETTINGS_LOCKED}) {
        Brackets brackets;
        {
            const Listener thrower(event, [&](const Event*) {
                // The time step event throws at the third time step, in the middle of the search;
                // the two others throw at their first occurrence.
                if (event != COLLISION_TIMET_CHANGED || countTimeSteps() == 3)
                    throw std::bad_alloc();
            });
            // The listener goes with this block, so it no longer throws when expectNextRunWorks
            // starts its own run.
            EXPECT_FALSE(run(FivePoints));
        }
        // Thrown at the start, the exception comes before the detect and settings brackets are
        // opened, so neither may be closed. In the other cases both are open and have to be
        // closed.
        EXPECT_EQ(brackets.take(), event == PATH_CALCULATION_STARTED ? "tools( started path )tools " : WholeRun);
        // At the third time step the path has two steps and keeps them, while the time steps are
        // removed in each case.
        EXPECT_EQ(countSteps(), event == COLLISION_TIMET_CHANGED ? 2u : 0u);
        EXPECT_EQ(countTimeSteps(), 0u);
        expectNextRunWorks();
    }
}

TEST_F(Run, stopKeepsTheStepsAndEndsARunThatWaits)
{
    std::future<bool> first = startEndless();
    QCoreApplication::processEvents();
    // From inside a command, as in a script; otherwise it would stand in the host's queue.
    std::future<bool> second = std::async(std::launch::async, [] {
        const Activity::Scope script(Activity::CommandRun, &FiveTriangles);
        return run(FiveTriangles);
    });
    const auto& progress = ModuleManager::getCommand("starttriangletrajectory")->getProgress();
    // The text shows that the second run is really waiting. Stopped earlier, it might not have
    // reached the wait that is tested here.
    ASSERT_TRUE(waitFor([&] { return progress->getText().contains("waits for other work"); }));
    pressStop("starttriangletrajectory");
    EXPECT_FALSE(finish(second));
    // Stopping the one that waits must not touch the lock of the run it waits for.
    EXPECT_TRUE(m_Contacts->isLocked());

    pressStop("starttrajectory");
    EXPECT_FALSE(finish(first));
    // A stopped run makes its command fail, yet the steps found so far stay, and the contacts have
    // just as many.
    EXPECT_GT(countSteps(), 10u);
    EXPECT_EQ(countTimeSteps(), countSteps());
    expectNextRunWorks();
}

TEST_F(Run, whatChangesItsSceneStopsItFirst)
{
    ASSERT_TRUE(run(FivePoints) && run("createsavepoint(five,[collisions])") && save("five.zebproject"));
    const QString loading = zeb::commands::project::Load::commandFor(path("five.zebproject"));
    // Command, replies to the questions it asks, and the number of time steps afterwards: 0 where
    // they are deleted or their model goes, 5 where the stored short run comes back.
    const std::vector<std::tuple<QString, std::vector<UserAnswers::Answer>, std::size_t>> cases = {
        {"deletetimesteps", {}, 0},          {"restoresavepoint(five)", {}, 5},
        {"removesceneelement(cube)", {}, 0}, {"clearscene", {}, 0},
        {loading, {QMessageBox::Yes}, 5},    {loading, {QMessageBox::Save, path("before.zebproject")}, 5}};
    for (const auto& [command, answers, timeSteps] : cases) {
        SCOPED_TRACE(qPrintable(command));
        std::future<bool> running = startEndless();
        // Marks the project as changed, so that loading has to ask about it; the replies are in
        // the case.
        m_Scene->setChanged(true);
        const UserAnswers user(answers);
        EXPECT_TRUE(run(command));
        // Looked at before finish: when the command returns, the run it has stopped must already
        // have released its locks.
        expectNothingLocked();
        EXPECT_FALSE(finish(running));
        EXPECT_THAT(takeConsole(), HasSubstr("'starttrajectory' is stopped"));
        EXPECT_EQ(countTimeSteps(), timeSteps);
        ASSERT_TRUE(load("five.zebproject"));
        expectNextRunWorks();
    }
}

TEST_F(Run, waitsForNoWindowAndNoFrame)
{
    for (const char* command : {"selectsceneelements([sheet])", "addtrajectorygroup", "selectsceneelements([cube])",
                                "setpropermotionsettings(1,1,0,1)"})
        ASSERT_TRUE(run(command));
    const ElementHandle sheet = m_Scene->getSceneElement("sheet");
    // The cast to a reference throws if the parent is no group, so a failed preparation cannot
    // pass unnoticed.
    auto& group = dynamic_cast<zeb::scene::trajectory::SceneTrajectoryGroup&>(*sheet->getParentSceneElement());
    group.setRadius(*sheet, 3);
    group.setStepping(*sheet, 0.25);
    // Leads the cube from 5 down to the height of the sheet and back up, so that the sheet has to
    // give way.
    const QString pushingTheSheet = "starttrajectory(cube,0.5,[0,0,5,0,0,0,0,0,5])";

    const auto meshMutexOf = [](const ElementHandle& model) -> std::recursive_mutex& {
        return static_cast<zeb::scene::SceneVCGModel&>(*model).getMeshModel()->m_MeshMutex;
    };
    const auto mainWindow = Overseer::getMainWindow();
    mainWindow->show();
    for (QDockWidget* dock : mainWindow->findChildren<QDockWidget*>())
        dock->show();
    for (const QString& command : {pushingTheSheet, FiveTriangles}) {
        SCOPED_TRACE(qPrintable(command));
        // The first result of its kind adds an element to the scene, and that does wait for a frame.
        ASSERT_TRUE(run(command));
        const std::size_t steps = countSteps();
        // Brings the cube back and deletes the contacts, so that the run below repeats the one
        // above and must find as many steps.
        ASSERT_TRUE(run("undo") && run("showcollisionviewer") && run("deletetimesteps"));
        std::future<bool> running;
        {
            // The application thread is blocked, with what the view holds while it draws.
            const std::lock_guard frame(*m_Scene);
            const std::scoped_lock meshes(meshMutexOf(sheet), meshMutexOf(cube()));
            running = start(command);
            // A run that needed one of these locks would not be ready in time, as this thread
            // holds them while it waits. The block ends before finish, so such a run could still
            // go on and the test would fail instead of hanging.
            EXPECT_EQ(running.wait_for(std::chrono::seconds(60)), std::future_status::ready);
        }
        EXPECT_TRUE(finish(running));
        EXPECT_EQ(countSteps(), steps);
        expectNothingLocked();
        const auto flags = m_Handler->getCurrentResult()->getIsProperMotion();
        // The flags tell in which steps a model gave way: some for the path against the sheet,
        // none for the triangles.
        EXPECT_EQ(std::count(flags.begin(), flags.end(), true) > 0, command == pushingTheSheet);

        const QSlider* const slider = mainWindow->findChild<QSlider*>("step");
        ASSERT_TRUE(slider);
        EXPECT_SOON(slider->isVisible(), false);
        ASSERT_TRUE(run("showcollisionviewer"));
        EXPECT_TRUE(slider->isVisible());
        // The slider counts from 0, so the last step is steps - 1. It may follow a little later
        // than the command returns.
        EXPECT_SOON(slider->value(), int(steps) - 1);
    }
}

TEST_F(Run, savingWaitsForItsEnd)
{
    std::future<bool> saving;
    {
        // Asks for the project to be saved in the middle of the run. It has to happen on another
        // thread: the listener is called from within the run, and waiting here for a save that
        // waits for the run would not end.
        const Listener atStart(SETTINGS_LOCKED, [&](const Event*) {
            saving = start(zeb::commands::project::Save::commandFor(path("whole.zebproject")));
        });
        std::future<bool> running = start("starttrajectory(cube,0.125,[-25,0,1.5,25,0,1.5])");
        EXPECT_TRUE(finish(running));
    }
    const std::size_t steps = countSteps();
    // The way of 50 in steps of 0.125 makes 400 steps and the start.
    EXPECT_GT(steps, 400u);
    ASSERT_TRUE(finish(saving) && load("whole.zebproject"));
    // As many steps as the finished path has, so the file was written after the end of the run and
    // not at the moment of asking.
    EXPECT_EQ(countSteps(), steps);
    EXPECT_EQ(countTimeSteps(), steps);
}

TEST_F(Run, isStoredAsAskedBeforeAnotherCommandEmptiesTheScene)
{
    using zeb::commands::project::Save;
    std::future<bool> running = startEndless();
    // Both are asked for while the run goes on. clearscene comes after them and must not overtake
    // them, or they would store an empty scene.
    for (const QString& command : {QString("createsavepoint(kept,[positions,collisions,trajectory])"),
                                   Save::commandFor(path("whole.zebproject"))})
        Overseer::executeNativeCommand(command);
    ASSERT_TRUE(run("clearscene"));
    finish(running);
    EXPECT_EQ(countSteps(), 0u);

    ASSERT_TRUE(load("whole.zebproject"));
    const std::size_t steps = countSteps();
    EXPECT_GT(steps, 10u);
    EXPECT_EQ(countTimeSteps(), steps);
    // Empties path and contacts first, so the numbers below can come from the savepoint alone.
    // They equal those of the file, so both have stored the same state.
    ASSERT_TRUE(run("clearpoints") && run("deletetimesteps") && run("restoresavepoint(kept)"));
    EXPECT_EQ(countSteps(), steps);
    EXPECT_EQ(countTimeSteps(), steps);
}

using Settings = ProjectTest;

QStringList shownBy(const QString& name)
{
    ParameterSet set = ModuleManager::getCommand(name)->getParameterSets().front();
    // The texts are read while the panel exists. It is declared after the set and so destroyed
    // before it.
    const std::unique_ptr<QWidget> panel(set.getParameterSetPanel());
    return set.getEnteredTexts();
}

TEST_F(Settings, reachTheRunAsWrittenAndAreReportedWhenOutOfRange)
{
    int changes = 0;
    const Listener listener(SETTINGS_CHANGED, [&](const Event*) { ++changes; });
    for (const char* command :
         {"settrajectorysettings(0,0)", "setdeflectionsettings(0,180,1)", "setbreakfreesettings(1,12,10)",
          "setskippingsettings(0)", "settriangletrajectoryresults(0)", "setpropermotionsettings(1,0,1,0)"})
        EXPECT_TRUE(run(command));
    // One event for each command, however many values it sets.
    EXPECT_EQ(changes, 6);
    const std::string console = takeConsole();
    // The parts have to appear in the order of the commands above.
    EXPECT_THAT(console, testing::ContainsRegex("approximation is between 1 and10.*alllowed is between 45 and 90.*"
                                                "steps for break free has to bee between 1 and 10.*"
                                                "max value for break free has to bee between 20 and 350"));
    const TrajectorySettings s = TrajectorySettings::read();
    // Values out of range are reported but still stored as written, such as 12 steps where 10 is
    // the limit. The angle is entered in degrees and read by the run in radians, so 180 becomes
    // pi.
    EXPECT_EQ(std::tuple(s.approximation, s.approximationValue), std::tuple(false, 0));
    EXPECT_EQ(std::tuple(s.deflectAngleLimitation, s.deflectAngleAllowed, s.smallestPossible),
              std::tuple(false, M_PI, true));
    EXPECT_EQ(std::tuple(s.breakFree, s.degreeSteps, s.degreeMax, s.allowSkipping), std::tuple(true, 12, 10, false));
    EXPECT_EQ(
        std::tuple(s.allowProperMotion, s.checkOnlyAgainstOwnGroup, s.useStackingForProperMotion, s.allowMoveBack),
        std::tuple(true, false, true, false));
    EXPECT_EQ(settings::ResultTriangles.read(), 0u);

    run("setpropermotionsettings(1,1,1,1)");
    EXPECT_THAT(takeConsole(), HasSubstr("Stacking and move back can not be combined"));
    // Of the two settings that exclude each other, stacking is the one that gives way.
    EXPECT_THAT(shownBy("setpropermotionsettings"), ElementsAre("1", "1", "0", "1"));

    // The last argument is no number, so the whole command has no effect and the 50 before it is
    // not stored either.
    run("setdeflectionsettings(1,50,maybe)");
    EXPECT_EQ(settings::DeflectAngleAllowed.read(), 180);
}

TEST_F(Settings, formsAndOmittedArgumentsShowTheOpenProject)
{
    run("setbreakfreesettings(0,12,100)");
    run("setsystembeepontrajectoryfinish(0)");
    // The form stays within its range and shows 10 for the 12 that was entered.
    EXPECT_THAT(shownBy("setbreakfreesettings"), ElementsAre("0", "10", "100"));
    ASSERT_TRUE(save("first.zebproject"));

    clear();
    // Omitted arguments take the defaults of the new project, 5 and 350, and not the values 12 and
    // 100 of the one before.
    run("setbreakfreesettings(1)");
    EXPECT_EQ(settings::DegreeMax.read(), 350);
    EXPECT_THAT(shownBy("setbreakfreesettings"), ElementsAre("1", "5", "350"));
    // This setting does not belong to the project: it outlasts clear, while those for breaking
    // free are reset.
    EXPECT_THAT(shownBy("setsystembeepontrajectoryfinish"), ElementsAre("0"));

    ASSERT_TRUE(load("first.zebproject"));
    EXPECT_THAT(shownBy("setbreakfreesettings"), ElementsAre("0", "10", "100"));
}

} // namespace
