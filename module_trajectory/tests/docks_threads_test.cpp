/*
 * Drives both path docks, the menu entries and the playback through the main window, and compares
 * what widgets, scene and result show. Input goes in as commands through runAll or as clicks and
 * typed text. Docks catch up with a change later, so their state is mostly awaited with
 * EXPECT_SOON, while scene and result are mostly read at once. Handler, result and docks outlive a
 * test, so Docks waits in SetUp until nothing of the test before is left in them. Playback adds a
 * guarded list of the announced positions and ends what is played before the teardown goes on.
 */
#include "module_trajectory/tests/panelfixture.h"

#include "kernel/main/command/future.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/window/defaultcommandwidget.h"
#include "module_history/historyhandler.h"
#include "module_trajectory/runguard.h"
#include "module_trajectory/trajectoryevents.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDockWidget>
#include <QListWidget>
#include <QPushButton>
#include <QSlider>
#include <QSpinBox>
#include <QTableView>
#include <QTimer>

namespace zeb::trajectory::panelfixture {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using zeb::main::Overseer;
using zeb::test::actionOf;

// The order matters: with the third point dragged to the front, the path runs from (0,2,5) over
// (0,0,5) to (4,0,5).
const QStringList ThreePoints{"addscenepathpoint(0,0,5)", "addscenepathpoint(4,0,5)", "addscenepathpoint(0,2,5)"};
// The second triangle is the first one shifted by 4 along z, so a step length of 1 gives five
// positions, z = 0 to 4, and a slider maximum of 4.
const QStringList TwoTriangles{"addscenetriangle(0,0,0,3,0,0,0,3,0,cube)", "addscenetriangle(0,0,4,3,0,4,0,3,4,cube)"};

// Collects the widgets of one dock once, by type where the first child of that type is the wanted
// one. Another widget of such a type placed before it in the dock would be picked up instead.
struct Dock
{
    explicit Dock(const QString& title)
        : widget(Overseer::findDockWidget(title))
    {
    }

    QStringList getRows() const
    {
        QStringList rows;
        for (int row = 0; row < list->count(); ++row)
            rows << list->item(row)->text();
        return rows;
    }

    // Has to stay the first member, since the initialisers below search in it and members are set
    // in the order of their declaration.
    QDockWidget* const widget;
    QListWidget* const list = widget->findChild<QListWidget*>();
    QComboBox* const element = widget->findChild<QComboBox*>();
    // Asked for by name, because a spin box has a QLineEdit of its own inside, which a search by
    // type could return.
    QLineEdit* const lambda = widget->findChild<QLineEdit*>("lambda");
    QPushButton* const start = widget->findChild<QPushButton*>();
    QCheckBox* const sync = widget->findChild<QCheckBox*>();
    QSlider* const slider = widget->findChild<QSlider*>();
};

class Docks : public PanelTest
{
protected:
    // Waits for empty docks before the base class sets up the scene; afterwards the rows of the
    // new test could no longer be told from the old ones.
    void SetUp() override
    {
        // Rows of the test before have the same names.
        for (const Dock* dock : {&m_Simple, &m_Advanced})
            EXPECT_SOON(dock->list->count() == 0 && !dock->slider->isEnabled(), true);
        EXPECT_SOON(m_Simple.element->count(), 0);
        PanelTest::SetUp();
        Overseer::getMainWindow()->show();
        m_Simple.widget->show();
        m_Advanced.widget->show();
        // The handler is one shared instance, so the mode and the coupling with the collision
        // steps that an earlier test has left are put back here.
        m_Handler->switchMode(TrajectoryHandler::SIMPLE);
        m_Handler->enableSyncWithCollision(true);
    }

    // Keeps the order in which the tree yields the elements, since the tests compare it with the
    // order of the rows.
    QStringList namesOfType(const QString& type) const
    {
        const std::vector<QString> names = namesOf(m_Scene->getRootNode()->findAllChildsOfType(type, true));
        return {names.begin(), names.end()};
    }

    /// The way of the cube through x = 0, 1, 2 ...
    void setResult(int count)
    {
        // The index is also the x coordinate, so a test can read the position from the place of
        // the cube: setResult(5) gives x = 0 to 4.
        std::deque<zeb::math::Vector4> points;
        for (int i = 0; i < count; ++i)
            points.emplace_back(i, 0, 0, 1);
        m_Result->setSceneElement(find("cube").get());
        m_Result->setPoints(points);
    }

    // Sets the step length before it waits for the button, and then waits for the slider and for
    // the unlocked structure, so that the next command may change the scene. It is meant for the
    // first run of a test: an earlier result leaves the slider enabled, and the wait could hold
    // before the new run is through. Tests that start again wait for the number of steps instead.
    void startAndWait(const Dock& dock, const QString& lambda)
    {
        dock.lambda->setText(lambda);
        EXPECT_SOON(dock.start->isEnabled(), true);
        dock.start->click();
        EXPECT_SOON(dock.slider->isEnabled() && !m_Scene->isStructureLocked(), true);
    }

    TrajectoryHandler* const m_Handler = TrajectoryHandler::getInstance();
    // This is the result of the simple dock; the advanced one comes from
    // getAdvancedTrajectoryInfo.
    TrajectoryInfo* const m_Result = m_Handler->getTrajectoryInfo();
    const Dock m_Simple{"Collisionpath"};
    const Dock m_Advanced{"Advanced collisionpath"};
};

TEST_F(Docks, RunFollowsTheDraggedOrderAndTheSliderGoesThroughIt)
{
    runAll(ThreePoints);
    const QStringList added = namesOfType("ScenePathPoint");
    EXPECT_SOON(m_Simple.getRows(), added);
    // Moves row 2 before row 0, as a drag with the mouse would. The scene has to take over the new
    // order at once, which the next line checks.
    m_Simple.list->model()->moveRow({}, 2, {}, 0);
    EXPECT_EQ(namesOfType("ScenePathPoint"), QStringList({added[2], added[0], added[1]}));
    EXPECT_SOON(m_Simple.element->count(), 2);
    m_Simple.element->setCurrentText("cube");
    startAndWait(m_Simple, "1");

    const auto points = m_Result->getPoints();
    // The slider counts from 0, so its maximum is one less than the number of points. The check is
    // fatal because the lines below index into them.
    ASSERT_EQ(m_Simple.slider->maximum() + 1u, points.size());
    EXPECT_EQ(points[0], zeb::math::Vector4(0, 2, 5, 1));
    EXPECT_EQ(points[points.size() - 1], zeb::math::Vector4(4, 0, 5, 1));
    // The savepoint may arrive after the result, so it is awaited before the list is copied.
    EXPECT_SOON(zeb::history::HistoryHandler::getInstance()->getSavepoints().empty(), false);
    const auto savepoints = zeb::history::HistoryHandler::getInstance()->getSavepoints();
    ASSERT_EQ(savepoints.size(), 1u);
    EXPECT_TRUE(savepoints[0]->getName().startsWith("Trajectory "));
    EXPECT_EQ(m_Simple.lambda->text(), "1");

    runAll({"showcollisionviewer"});
    // Looked up after the viewer has been shown, since the slider belongs to it.
    auto* const timeStep = Overseer::getMainWindow()->findChild<QSlider*>("step");
    ASSERT_TRUE(timeStep);
    m_Simple.slider->setValue(2);
    // With a step length of 1 the way starts at (0,2,5), passes (0,1,5) and is at (0,0,5) at index
    // 2.
    EXPECT_THAT(placeOf("cube"), areNear({0, 0, 5}));
    EXPECT_SOON(timeStep->value(), 2);
    timeStep->setValue(1);
    EXPECT_SOON(m_Simple.slider->value(), 1);

    // One click uncouples both docks, and the advanced one tells when that has reached it. From
    // then on the step slider may go to 3 while the result stays at 1.
    m_Simple.sync->click();
    EXPECT_SOON(m_Advanced.sync->isChecked(), false);
    timeStep->setValue(3);
    EXPECT_EQ(m_Result->getPosition(), 1u);
    m_Simple.slider->setValue(2);
    m_Simple.sync->click();
    EXPECT_SOON(m_Advanced.sync->isChecked(), true);
    // Coupling again aligns nothing by itself: the step slider keeps 3 although the path stands at
    // 2, until one of them is moved.
    EXPECT_EQ(timeStep->value(), 3);
}

// Steps count from 0, so the box comes to rest at 1 after two moves. Choosing 0 must take the cube
// back by one unit, and the box must not jump to the latest step again.
TEST_F(Docks, StepThatWasFoundByHandIsNotLeftOnceItIsChosen)
{
    runAll({"activatecollision(1)", "translate(cube,1,0,0,0)", "translate(cube,1,0,0,0)", "activatecollision(0)",
            "showcollisionviewer"});
    auto* const box = Overseer::getMainWindow()->findChild<QSpinBox*>("stepBox");
    ASSERT_TRUE(box);
    EXPECT_SOON(box->value(), 1);
    const double x = placeOf("cube")[0];
    box->setValue(0);
    EXPECT_EQ(placeOf("cube")[0], x - 1);
    EXPECT_EQ(box->text(), "0");
}

// Records what a user does after browsing through steps, repeats the recorded lines from the same
// start, and expects the same place of the cube and the same time step.
TEST_F(Docks, AMacroEndsWhereTheChoiceOfStepsHasLed)
{
    // Waits for the move and then for the detections, so that the time step exists before the next
    // action chooses or deletes one.
    const auto moveUp = [] {
        Overseer::executeNativeCommand("translate(cube,0,3,0,0)");
        zeb::main::ModuleManager::getCommand("translate")->getFuture()->wait();
        zeb::collision::Handler::getInstance()->waitForDetections();
    };
    // Switches the collision off while it clears the steps and puts the cube back, so that this
    // move leaves no step of its own. The four moves after it then leave the cube at x = 4.
    const auto begin = [this] {
        runAll({"activatecollision(0)", "deletetimesteps", "translate(cube,0,0,0,1)", "activatecollision(1)",
                "showcollisionviewer"});
        for (int step = 0; step < 4; ++step)
            runAll({"translate(cube,1,0,0,0)"});
    };
    // Runs prepare and work, notes where they end, prepares again and replays the recorded lines.
    // It returns the lines so that the caller can check their text as well.
    const auto expectRepeated = [&](const std::function<void()>& prepare, const std::function<void()>& work) {
        const auto getEnd = [this] {
            return std::pair(placeOf("cube"), zeb::collision::Handler::getInstance()->getCurrentCollisionTimeT());
        };
        // Listens during prepare too, but what runAll executes is not among the lines, as the
        // expected lists show.
        zeb::test::UserCommands commands;
        prepare();
        work();
        const auto end = getEnd();
        const QStringList lines = commands.take();
        prepare();
        // Without this check a macro that does nothing could pass the comparison below.
        EXPECT_NE(getEnd(), end);
        runAll(lines);
        EXPECT_EQ(getEnd(), end);
        return lines;
    };

    const auto deleteStep = [] {
        auto& table = *Overseer::getMainWindow()->findChild<QTableView*>();
        // The entry is triggered inside answerBox, because the question appears while the trigger
        // is still running and has to be answered from within.
        for (QAction* const action : zeb::test::openMenu(table, {5, 5})->actions())
            if (action->text() == "Delete timestep")
                zeb::test::answerBox(QMessageBox::Yes, [action] { action->trigger(); });
    };
    // The choice of step 1 leaves no line, since step 2 replaces it before anything else is done.
    // Deleting step 2 leads to step 1, and that is noted before the second move, so the replay
    // moves the cube from the same place.
    EXPECT_EQ(expectRepeated(begin,
                             [&] {
                                 auto* const slider = Overseer::getMainWindow()->findChild<QSlider*>("step");
                                 slider->setValue(1);
                                 slider->setValue(2);
                                 moveUp();
                                 deleteStep();
                                 moveUp();
                             }),
              QStringList({"showtimestep(2)", "translate(cube,0,3,0,0)", "deletetimesteps(2,2)", "showtimestep(1)",
                           "translate(cube,0,3,0,0)"}));
    EXPECT_EQ(expectRepeated(
                  [&] {
                      begin();
                      setResult(5);
                      // A slider cuts values to its range, so setValue(3) would fall short if the
                      // maximum of 4 had not arrived yet.
                      EXPECT_SOON(m_Simple.slider->maximum(), 4);
                  },
                  [&] {
                      m_Simple.slider->setValue(1);
                      m_Simple.slider->setValue(3);
                      moveUp();
                  }),
              QStringList({"showpathstep(1,3)", "translate(cube,0,3,0,0)"}));
}

TEST_F(Docks, ListFollowsNamesFocusAndOnlyItsOwnPath)
{
    runAll(ThreePoints);
    const QStringList added = namesOfType("ScenePathPoint");
    m_Scene->getRootNode()->reorderChilds({find("cube")});
    runAll({QString("renamesceneelement(\"%1\",middle)").arg(added[1]), "selectsceneelements([middle])"});
    EXPECT_SOON(m_Simple.list->currentRow(), 1);
    EXPECT_EQ(m_Simple.getRows(), QStringList({added[0], "middle", added[2]}));
    runAll({"selectsceneelements([cube])"});
    // The cube is no point of the path, so its selection clears the current row.
    EXPECT_SOON(m_Simple.list->currentRow(), -1);

    zeb::test::click(*m_Simple.list, m_Simple.list->model()->index(0, 0));
    EXPECT_EQ(m_Scene->getFocusedNode(), find(added[0]));
    // Opening the menu on a row focuses its element as a click does, which makes the menu act on
    // the point under the mouse.
    QMenu* const menu =
        zeb::test::openMenu(*m_Simple.list, m_Simple.list->visualItemRect(m_Simple.list->item(1)).center());
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->actions().size(), 3);
    EXPECT_EQ(m_Scene->getFocusedNode(), find("middle"));
    menu->close();

    // Removes the focused point. When a row goes, a Qt list can move its current row to a
    // neighbour, and this must not come back to the scene as a new focus.
    runAll({"removesceneelement(middle)"});
    EXPECT_SOON(m_Simple.getRows(), QStringList({added[0], added[2]}));
    EXPECT_FALSE(m_Scene->getFocusedNode()) << "a refresh focuses nothing";
}

TEST_F(Docks, AClickOnATriangleTakesTheModelThereWheneverItHasLeft)
{
    runAll({TwoTriangles[0], "translate(cube,0,0,4,1)", TwoTriangles[1]});
    EXPECT_SOON(m_Advanced.list->count(), 2);
    startAndWait(m_Advanced, "1");
    // Clicks the second row, expects the cube at z = 4, and returns how many user commands that
    // took.
    const auto clickSecond = [this] {
        zeb::test::UserCommands commands;
        zeb::test::click(*m_Advanced.list, m_Advanced.list->model()->index(1, 0));
        EXPECT_THAT(placeOf("cube"), areNear({0, 0, 4}));
        return commands.take().size();
    };
    EXPECT_EQ(clickSecond(), 1);
    // Takes the cube to z = 2 while row 1 stays current. The next click therefore changes no row
    // and must still bring the cube back, with one command. The click after that finds it in place
    // and needs none.
    m_Advanced.slider->setValue(2);
    EXPECT_THAT(placeOf("cube"), areNear({0, 0, 2}));
    EXPECT_EQ(m_Advanced.list->currentRow(), 1);
    EXPECT_EQ(clickSecond(), 1);
    EXPECT_EQ(clickSecond(), 0);
}

TEST_F(Docks, OffersGroupsFirstAndKeepsTheChoice)
{
    EXPECT_EQ(m_Result->getSceneElement(), find("sheet"));
    // Index 1, because sheet stands before it.
    EXPECT_SOON(m_Simple.element->findText("cube"), 1);
    m_Simple.element->setCurrentIndex(1);
    m_Simple.lambda->setText("0.50");
    EXPECT_EQ(m_Result->getLambda(), 0.5);
    // A new model refreshes the choices, and neither the chosen model nor the typed length may be
    // lost by that.
    addBlock(*m_Scene, "third", 1, 1, 1);
    EXPECT_EQ(m_Result->getSceneElement(), find("cube"));
    EXPECT_EQ(m_Result->getLambda(), 0.5);

    setResult(1);
    runAll({"selectsceneelements([third])", "addtrajectorygroup"});
    // The group takes index 0 although it was added last, and shifts the entries after it. The
    // choice therefore has to follow the element and not the index.
    EXPECT_SOON(m_Simple.element->itemText(0), "TrajectoryGroup");
    EXPECT_EQ(m_Simple.element->currentText(), "cube");
    EXPECT_TRUE(m_Simple.start->isEnabled() && m_Simple.slider->isEnabled());

    // The empty text is refused in the same way as zero and a negative length.
    for (const char* const text : {"0", "-1", ""}) {
        m_Simple.lambda->setText(text);
        m_Simple.start->click();
        EXPECT_THAT(takeConsole(), HasSubstr("Lambda too small!"));
    }
    // With the chosen model gone, the choice falls back to one that is left.
    runAll({"removesceneelement(cube)", "removesceneelement(TrajectoryGroup)"});
    EXPECT_EQ(m_Result->getSceneElement(), find("sheet"));
    EXPECT_SOON(m_Simple.start->isEnabled(), false);
}

// The cube stands at the origin. The point (0,0,1) is not its place, so sheet stays chosen; the
// point (0,0,0) is, and the choice goes over to the cube.
TEST_F(Docks, OffersTheModelWhosePlaceBecameAPoint)
{
    EXPECT_SOON(m_Simple.element->currentText(), "sheet");
    runAll({"selectsceneelements([cube])", "addscenepathpoint(0,0,1)"});
    EXPECT_EQ(m_Result->getSceneElement(), find("sheet"));
    runAll({"addscenepathpoint(0,0,0)"});
    EXPECT_SOON(m_Simple.element->currentText(), "cube");
}

// The result keeps millimetres whatever the field shows: 25.4 appears as 1 inch, and a typed 2 is
// stored as 2 * 25.4 = 50.8.
TEST_F(Docks, TheLengthOfAStepIsInTheUnitOfTheUser)
{
    m_Simple.lambda->setText("25.4");
    runAll({"measuresystem(0)"});
    EXPECT_SOON(m_Simple.lambda->text(), "1");
    m_Simple.lambda->setText("2");
    EXPECT_NEAR(m_Result->getLambda(), 50.8, 1e-12);
    runAll({"measuresystem(1)"});
    EXPECT_SOON(m_Simple.lambda->text(), "50.8");
}

TEST_F(Docks, ATypedStepIsTakenWhenItIsComplete)
{
    // Sixty points make 54 a valid index, as the last one is 59.
    setResult(60);
    EXPECT_SOON(m_Simple.slider->isEnabled(), true);
    auto* const box = m_Simple.widget->findChild<QSpinBox*>("positionBox");
    box->selectAll();
    QTest::keyClicks(box, "54");
    // After the first key the box reads 5, which is a valid position too. Nothing may move before
    // Return ends the input.
    EXPECT_EQ(m_Result->getPosition(), 0u);
    QTest::keyClick(box, Qt::Key_Return);
    EXPECT_THAT(placeOf("cube"), areNear({54, 0, 0}));
}

TEST_F(Docks, AdvancedOneRestsDuringItsRunAndListsALoadedPath)
{
    runAll(TwoTriangles);
    EXPECT_SOON(m_Advanced.list->count(), 2);
    // Declared before the listener that refers to it, so it is destroyed after the listener.
    std::atomic<bool> isSeen{false};
    // Holds the run at its beginning until isSeen is set, which gives the checks below time to see
    // the docks at rest.
    const Listener hold(events::PATH_CALCULATION_STARTED,
                        [&](const zeb::main::Event*) { zeb::main::WaitPoint::waitFor([&] { return isSeen.load(); }); });
    m_Advanced.lambda->setText("1");
    EXPECT_SOON(m_Advanced.start->isEnabled(), true);
    m_Advanced.start->click();
    EXPECT_SOON(m_Advanced.list->isEnabled(), false);
    EXPECT_SOON(m_Simple.start->isEnabled(), false);
    EXPECT_EQ(m_Advanced.list->currentRow(), -1);
    // The flag is set through WaitPoint, so that the waiting listener is woken and looks at it
    // again.
    zeb::main::WaitPoint::change([&] { isSeen = true; });
    EXPECT_SOON(m_Advanced.slider->isEnabled() && !m_Scene->isStructureLocked(), true);
    EXPECT_EQ(m_Advanced.slider->maximum(), 4);
    // SetUp has chosen the simple mode, so the mark shows that the run itself switched to the
    // advanced one.
    EXPECT_TRUE(actionOf("switchtrajectorymode", 1)->isChecked());

    ASSERT_TRUE(save("a.zebproject"));
    clear();
    // The rows have to be gone first, or the two expected below could still be those from before
    // the loading.
    EXPECT_SOON(m_Advanced.list->count(), 0);
    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_SOON(m_Advanced.list->count(), 2);
    EXPECT_SOON(m_Advanced.slider->isEnabled(), true);
    m_Advanced.slider->setValue(3);
    EXPECT_THAT(placeOf("cube"), areNear({0, 0, 3}, 1e-6));
}

// Shows another position while the second run is being prepared. The run has to begin at z = 0 all
// the same, and not where that position has put the cube.
TEST_F(Docks, ARunBeginsAtItsStartWhateverIsShownDuringItsSavepoint)
{
    runAll(TwoTriangles);
    startAndWait(m_Advanced, "0.25");
    TrajectoryResult& result = *m_Handler->getAdvancedTrajectoryInfo();
    std::atomic<bool> isShown{false};
    const Listener meanwhile(events::SCENE_TRANSFORM_LOCKED, [&](const zeb::main::Event*) {
        // The exchange lets this happen once, even if the event comes again. The timer moves the
        // change into the event loop, after the listener has returned.
        if (!isShown.exchange(true))
            QTimer::singleShot(0, [&result] { result.setPosition(8); });
    });
    m_Advanced.lambda->setText("1");
    m_Advanced.start->click();
    // Five positions belong to the new run with its length of 1; the finer first run had more, so
    // the count tells the two results apart.
    EXPECT_SOON(result.getNumberOfSteps(), 5u);
    // Element (2, 3) of the matrix is the shift along z.
    EXPECT_NEAR(result.getMatrixMapList()[0].at(find("cube")).transform(2, 3), 0, 1e-9);
}

TEST_F(Docks, EntriesShowTheModeAndTheVisibilityOfTheResult)
{
    // First the mark of the simple mode, then that of the advanced one.
    const auto getMarks = [] {
        return std::pair(actionOf("switchtrajectorymode", 0)->isChecked(),
                         actionOf("switchtrajectorymode", 1)->isChecked());
    };
    actionOf("switchtrajectorymode", 0)->trigger();
    EXPECT_EQ(getMarks(), std::pair(true, false));
    runAll({"setuptrianglepath"});
    EXPECT_EQ(getMarks(), std::pair(true, false)) << "hiding changes no mode";
    // The command toggles: the first call has hidden the path, this one shows it and chooses the
    // advanced mode.
    runAll({"setuptrianglepath"});
    EXPECT_EQ(getMarks(), std::pair(false, true));
    // An unknown mode is reported and leaves both entries unmarked, so a valid one is chosen
    // before the test goes on.
    runAll({"switchtrajectorymode(3)"});
    EXPECT_EQ(getMarks(), std::pair(false, false));
    EXPECT_THAT(takeConsole(), HasSubstr("Unknown Mode 255"));
    runAll({"switchtrajectorymode(1)"});

    const char* const hide = "hidescenetrajectorypath";
    EXPECT_FALSE(actionOf(hide)->isEnabled() || actionOf("playtrajectory")->isEnabled());
    setResult(2);
    EXPECT_TRUE(actionOf("playtrajectory")->isEnabled());
    // setResult fills the simple result, so the entry of the advanced one stays disabled.
    EXPECT_FALSE(actionOf("hideadvancedscenetrajectorypath")->isEnabled());
    actionOf(hide)->trigger();
    EXPECT_FALSE(find("SceneTrajectoryPath")->isVisible());
    EXPECT_EQ(actionOf(hide)->text(), "Shows trajectory path");
    // Changes the visibility past the entry, which has to follow the element and not its own last
    // click.
    find("SceneTrajectoryPath")->setVisible(true);
    EXPECT_FALSE(actionOf(hide)->isChecked());
    runAll({"removesceneelement(cube)"});
    EXPECT_FALSE(actionOf(hide)->isEnabled());
}

// Runs the playback beside the test and records what it shows. The row with the Pause button
// serves as the sign that it is going.
class Playback : public Docks
{
protected:
    void TearDown() override
    {
        // The reset ends the playback, and its row has to be gone before the base class takes down
        // the scene.
        m_Result->reset();
        EXPECT_SOON(findButton("Pause"), nullptr);
        Docks::TearDown();
    }

    // Returns null if no row offers such a button. Hidden rows are passed over, so a row that has
    // only been hidden counts as gone.
    static QPushButton* findButton(const QString& text)
    {
        for (const auto* row : Overseer::getMainWindow()->findChildren<zeb::main::DefaultCommandWidget*>())
            for (QPushButton* const button : row->findChildren<QPushButton*>())
                if (!row->isHidden() && button->text() == text)
                    return button;
        return nullptr;
    }

    // Empties the list first, so that positions shown before do not count. A failed assertion
    // leaves this helper but not the test that calls it.
    void play(const QString& arguments)
    {
        m_Shown.exchange({});
        // A new result stops what is played before it offers itself.
        EXPECT_SOON(actionOf("playtrajectory")->isEnabled(), true);
        Overseer::executeNativeCommand("playtrajectory(" + arguments + ")");
        ASSERT_TRUE(waitFor([] { return findButton("Pause"); }));
    }
    // Returns the first positions since the list was last emptied, however many have followed. It
    // does not empty the list, and if too few have come in time, resize fills up with zeros after
    // the failed check.
    std::vector<unsigned long> waitForShown(std::size_t count)
    {
        EXPECT_SOON(m_Shown.get().size(), testing::Ge(count));
        std::vector<unsigned long> shown = m_Shown.get();
        shown.resize(count);
        return shown;
    }

    // Guarded, since positions can be announced while the test reads them. It stands before the
    // listener, which writes into it and must be gone first.
    zeb::util::Guarded<std::vector<unsigned long>> m_Shown;
    const Listener m_Positions{
        events::POSITION_CHANGED, [this](const zeb::main::Event* event) {
            // The value is copied out here, while the event is being handled.
            m_Shown.with([&](auto& shown) { shown.push_back(*static_cast<const unsigned long*>(event->getData())); });
        }};
};

TEST_F(Playback, GoesRoundUntilANewResultOrModeStopsIt)
{
    setResult(5);
    play("5,2");
    // The second argument is the stride, and the first position shown is already one stride on.
    // From 4 a stride of 2 would leave the five positions, so the round starts at 0 again and not
    // at the remainder 1.
    EXPECT_THAT(waitForShown(5), ElementsAre(2, 4, 0, 2, 4));
    EXPECT_TRUE(run("playtrajectory(1,1)")) << "a second one returns at once";
    setResult(4);
    EXPECT_SOON(findButton("Pause"), nullptr);

    play("-1,3");
    EXPECT_THAT(waitForShown(3), ElementsAre(3, 0, 3));
    setResult(3);
    EXPECT_SOON(findButton("Pause"), nullptr);
    // A stride of 0 moves on by one, and the negative delay above is accepted as well.
    play("1,0");
    EXPECT_THAT(waitForShown(3), ElementsAre(1, 2, 0));
    runAll({"switchtrajectorymode(2)"});
    EXPECT_SOON(findButton("Pause"), nullptr);
}

TEST_F(Playback, MovesNothingOnceStartIsPressed)
{
    runAll(TwoTriangles);
    startAndWait(m_Advanced, "0.25");
    play("0,1");
    const TrajectoryResult& result = *m_Handler->getAdvancedTrajectoryInfo();
    // Waits until the playback has taken the cube away from its start, since otherwise the check
    // of z = 0 below would prove nothing.
    EXPECT_SOON(result.getPosition(), testing::Gt(0u));
    m_Advanced.lambda->setText("1");
    m_Advanced.start->click();
    EXPECT_SOON(result.getNumberOfSteps(), 5u);
    EXPECT_NEAR(result.getMatrixMapList()[0].at(find("cube")).transform(2, 3), 0, 1e-9);
}

TEST_F(Playback, RestsWhileTheSceneIsStoredOrSearched)
{
    setResult(1000);
    play("0,1");
    // Uncouples and couples the docks, waiting each time for the other dock to follow. A playback
    // that goes on would have shown more by then. The last line empties the list, so that
    // waitForShown afterwards sees new positions alone.
    const auto expectRest = [this] {
        const std::size_t before = m_Shown.get().size();
        for (int i = 0; i < 2; ++i) {
            m_Simple.sync->click();
            EXPECT_SOON(m_Advanced.sync->isChecked(), i == 1);
        }
        EXPECT_EQ(m_Shown.exchange({}).size(), before);
    };
    {
        const zeb::main::CalculationBarrier asOfSaving(zeb::main::CalculationBarrier::Await);
        expectRest();
    }
    // The barrier has ended with its block, so the playback must go on by itself.
    waitForShown(2);
    {
        RunGuard search(*zeb::main::ModuleManager::getCommand("clearpoints"));
        search.lockScene();
        expectRest();
    }
    waitForShown(2);
}

TEST_F(Playback, RefusesWhatItCannotPlay)
{
    setResult(5);
    // A stride of 5 is already too large for five positions, while above a stride of 3 is taken
    // for four.
    runAll({"playtrajectory(100,5)"});
    EXPECT_THAT(takeConsole(), HasSubstr("Skip is larger then available positions."));
    setResult(4000);
    // A single argument is the time for the whole path: 2 s over 4000 positions leaves 0.5 ms for
    // each.
    runAll({"playtrajectory(2)"});
    EXPECT_THAT(takeConsole(), HasSubstr("Delay of 0.500000 ms is too small"));
}

// Pauses, resumes and stops the playback in both forms of its arguments. Stopping it in a pause
// also checks that the next one does not begin paused.
TEST_F(Playback, StopsInAPauseOrALongDelayAndBeginsUnpaused)
{
    setResult(50);
    for (const char* const arguments : {"0.1", "1,1"}) {
        play(arguments);
        // More than 50 means that the playback has gone round at least once.
        EXPECT_SOON(m_Shown.get().size(), testing::Gt(50u));
        findButton("Pause")->click();
        const std::size_t before = m_Shown.get().size();
        // The dock catches up long after the next steps were due.
        for (int i = 0; i < 2; ++i) {
            m_Simple.sync->click();
            EXPECT_SOON(m_Advanced.sync->isChecked(), i == 1);
        }
        // One more position is allowed, as a step may have been under way when the button was
        // clicked.
        EXPECT_LE(m_Shown.get().size(), before + 1);
        findButton("Pause")->click();
        EXPECT_SOON(m_Shown.get().size(), testing::Gt(before + 2));
        findButton("Pause")->click();
        findButton("Stop")->click();
        EXPECT_SOON(findButton("Pause"), nullptr);
    }

    const zeb::test::UserCommands commands;
    play("1,1");
    EXPECT_SOON(m_Shown.get().size(), testing::Gt(2u));
    findButton("Pause")->click();
    // Elsewhere than it rests.
    const int chosen = m_Result->getPosition() < 20 ? 30 : 10;
    // The chosen position is at least 10 away from where the playback rests, and two steps after
    // it, at most 32, the end of the 50 positions is not reached.
    m_Simple.slider->setValue(7);
    m_Simple.slider->setValue(chosen);
    // Drops what the slider itself has caused, so that the list starts with the resumed playback.
    m_Shown.exchange({});
    findButton("Pause")->click();
    EXPECT_THAT(waitForShown(2), ElementsAre(chosen + 1, chosen + 2)) << "from where the user has gone meanwhile";
    findButton("Stop")->click();
    EXPECT_SOON(findButton("Pause"), nullptr);
    // The run notes it after its row has gone.
    EXPECT_SOON(commands.getAll().last(), QString("showpathstep(1,%1)").arg(m_Result->getPosition()));

    // With so long a delay, Stop has to interrupt the waiting and not come after it.
    play("2000000000,1");
    findButton("Stop")->click();
    EXPECT_SOON(findButton("Pause"), nullptr);
}

// Plays a cube that a group, two open panels and the result refer to, and then removes the cube,
// its group or the whole scene. The weak handles tell whether anything still keeps the elements
// alive.
TEST_F(Playback, BearsTheRemovalOfWhatItAndThePanelsShow)
{
    for (const QString removal : {"removesceneelement(cube)", "removesceneelement(TrajectoryGroup)", "clearscene"}) {
        runAll({"selectsceneelements([cube])", "addtrajectorygroup"});
        runAll(ThreePoints + TwoTriangles);
        const auto cube = find("cube")->getWeakHandle();
        const auto group = find("TrajectoryGroup")->getWeakHandle();
        for (const char* const type : {"Trajectorygroup", "SceneTrianglePath"})
            m_Scene->getFirstSceneElementByType(type)->getCustomGUI()->show();
        setResult(100);
        play("0,1");

        // The names are collected before the first removal, so the loop does not depend on the
        // changing tree.
        for (const QString& name : namesOfType("SceneTriangle") + namesOfType("ScenePath"))
            runAll({QString("removesceneelement(\"%1\")").arg(name)});
        EXPECT_SOON(m_Simple.list->count() + m_Advanced.list->count(), 0);
        m_Scene->setChanged(false);
        runAll({removal});
        EXPECT_SOON(findButton("Pause"), nullptr);
        // The cube goes in each of the three cases, as the removal of its group takes it along.
        // The group survives the first case and is therefore checked after clear().
        EXPECT_SOON(bool(cube.lock()), false);
        clear();
        EXPECT_SOON(bool(group.lock()), false);
        // Gives the next round its models again.
        PanelTest::SetUp();
    }
}

} // namespace

} // namespace zeb::trajectory::panelfixture
