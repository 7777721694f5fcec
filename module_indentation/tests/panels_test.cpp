// The list of jobs, the results of one, and the setup of a new one.

#include "kernel/main/form/parameterform.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/window/commandinput.h"
#include "module_indentation/commands/startindentation.h"
#include "module_indentation/elements/scenegrid.h"
#include "module_indentation/gui/gridjobmainwidget.h"
#include "module_indentation/gui/gridjobwidget.h"
#include "module_indentation/gui/indentationgui.h"
#include "module_indentation/tests/fixtures.h"
#include "module_scene/commands/move/transform.h"
#include "module_scene/tests/placement.h"
#include "module_scene/tree/measuresystem.h"
#include "tests/support/commandaction.h"
#include "tests/support/userinput.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QSlider>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using namespace zeb::gui::indentation;
using testing::HasSubstr;
using zeb::commands::indentation::StartIndentation;
using zeb::main::Overseer;
using zeb::scene::fixtures::positionOf;
using zeb::test::answer;
using zeb::util::MeasureSystem;

namespace {

// The main window is shown because a child widget does not count as visible while its window is
// hidden.
struct PanelsTest : JobTest
{
    void SetUp() override
    {
        JobTest::SetUp();
        addPlateAndTile();
        Overseer::getMainWindow()->show();
    }

    // Makes a job without a calculation. The grid has a single point, used both as position and as
    // direction, and the results have only a text and an area. As they point to no position, the
    // table has to read the text.
    JobPointer makeJob(const QString& name, const std::vector<std::pair<QString, double>>& infosAndAreas = {}) const
    {
        Grid::Points positions{{0, 0, 0, 1}};
        const auto grid = std::make_shared<Grid>(Grid::FullSphere, positions, positions, 0, true, Grid::ShieldInfo(),
                                                 QString(), 1, 1, 0);
        const auto job = std::make_shared<GridJob>(find("tile"), find("plate"), grid);
        job->setName(name);
        GridJob::Results results;
        for (const auto& [info, area] : infosAndAreas) {
            const auto result = std::make_shared<GridJob::GridResultEntry>();
            result->info = info;
            result->area = area;
            results.push_back(result);
        }
        job->setResults(results);
        return job;
    }

    // Stops before the Refine column, which holds a check box. That leaves five texts: number,
    // area, position, direction and self angle.
    static QStringList getRow(const QAbstractItemView& table, int row)
    {
        QStringList texts;
        for (int column = 0; column < GridJobWidget::Refine; ++column)
            texts << table.model()->index(row, column).data().toString();
        return texts;
    }
};

} // namespace

TEST_F(PanelsTest, ResultsThatArriveLeaveTheKeyboardWhereItIs)
{
    // A widget has the focus only in the active window, so hasFocus could not hold below without
    // this.
    QApplication::setActiveWindow(Overseer::getMainWindow());
    auto* const input = Overseer::getMainWindow()->findChild<zeb::main::CommandInput*>();
    input->setFocus();
    ASSERT_TRUE(run(SmallJob));
    EXPECT_TRUE(Overseer::getMainWindow()->findChild<GridJobMainWidget*>()->isVisible());
    EXPECT_TRUE(input->hasFocus());
}

TEST_F(PanelsTest, AMacroShowsAResultRightAfterAMoveWhoseContactsAreStillSought)
{
    ASSERT_TRUE(run(SmallJob));
    // With this on, each translate starts a search for contacts that may still go on when the next
    // command comes.
    m_Contacts.setCollisionActivation(true);
    // Which of the two is first depends on timing, hence the many rounds. One time step must be
    // left each time, that of the result, with nothing added by the search.
    for (int i = 0; i < 30; ++i) {
        ASSERT_TRUE(run("translate(tile,0,0,1,0)"));
        ASSERT_TRUE(run("showgridresult(0,0)")) << i;
        EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 1u) << i;
    }
}

TEST_F(PanelsTest, WhatReplacesTheContactsOfAPathAsksBefore)
{
    const JobPointer job = makeJob("job", {{"", 1}});
    GridJobMainWidget window(job);
    window.show();
    auto& table = *window.findChild<GridJobWidget*>();
    // The form lives on the stack, so it must not delete itself when it closes.
    zeb::main::ParameterForm import(zeb::main::ModuleManager::getCommand("importpoints"), nullptr, nullptr);
    import.setAttribute(Qt::WA_DeleteOnClose, false);
    ASSERT_TRUE(run("starttrajectory(tile,1,[0,0,3,1,0,3])"));
    // Marks the contacts of the path, so that the end of the test can tell whether they have been
    // replaced.
    m_Contacts.setComment(0, "seen");
    const unsigned long steps = m_Contacts.getNumberOfTimeSteps();
    const auto viewResult = [&table] { zeb::test::doubleClick(table, table.model()->index(0, 0)); };
    // Both ways lead to the same question, which names the number of time steps at stake. The cast
    // is there because accept is public in QDialog; the call still reaches the form's own version.
    for (const std::function<void()>& replace :
         {std::function<void()>(viewResult), std::function<void()>([&] { static_cast<QDialog&>(import).accept(); })})
        EXPECT_THAT(zeb::test::answerBox(QMessageBox::No, replace).toStdString(),
                    HasSubstr(std::to_string(steps) + " time steps"));
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), steps);

    // After a yes the contacts are those of a result, which can be had again, so viewing another
    // must not ask. An unexpected box would hold up the second call, as nothing answers it.
    zeb::test::answerBox(QMessageBox::Yes, viewResult);
    viewResult(); // from one result to the next there is no question
    EXPECT_EQ(m_Contacts.getComment(0), "");
}

TEST_F(PanelsTest, ResultsAreListedBySizeInTheUnitsOfTheUser)
{
    // One unit of the scene is then one millimetre, so the numbers of the texts appear unchanged
    // in the table.
    m_Scene->forceScaleFactor(1);
    // Each text holds direction, position and self angle in radians, so 0.785398 is shown as 45
    // degrees. The rows go by area, from 2.5 down to 0.5, and the first column counts them in that
    // order. A text that cannot be read is shown whole in the position column.
    const JobPointer job = makeJob("job", {{"0 0 1 || 1e+06 2 3 || 0.5", 1},
                                           {"0 0 1 || nowhere || 0.5", 0.5},
                                           {"0 0 1 || 10 20.5 -3 || 0.785398", 2.5},
                                           {"-1e-09 -0.5 1 || 0 0 0 || 0", 2}});
    GridJobMainWidget window(job);
    auto& table = *window.findChild<GridJobWidget*>();
    EXPECT_EQ(getRow(table, 0), QStringList({"1", "2.5 qmm", "(10, 20.5, -3) mm", "(0, 0, 1)", "45"}));
    EXPECT_EQ(getRow(table, 1), QStringList({"2", "2 qmm", "(0, 0, 0) mm", "(0, -0.5, 1)", "0"}));
    EXPECT_EQ(getRow(table, 2), QStringList({"3", "1 qmm", "(1000000, 2, 3) mm", "(0, 0, 1)", "28.6479"}));
    EXPECT_EQ(getRow(table, 3), QStringList({"4", "0.5 qmm", "0 0 1 || nowhere || 0.5", "Parsing error", ""}));
    // The open table has to follow without being told: 10 mm become 10 / 25.4 = 0.393701 inch, and
    // 2.5 square millimetres 2.5 / 645.16 = 0.00387501 square inches. The system is one for the
    // whole program, so it is set back afterwards.
    MeasureSystem::getInstance()->setMetric(false);
    EXPECT_EQ(getRow(table, 0)[GridJobWidget::Area], "0.00387501 sq in");
    EXPECT_EQ(getRow(table, 0)[GridJobWidget::Position], "(0.393701, 0.807087, -0.11811) inch");
    MeasureSystem::getInstance()->setMetric(true);
    // Lengths are shown doubled and areas fourfold: 10 mm become 20, and 2.5 become 10. The angle
    // and the direction stay.
    m_Scene->setMeasuring(2);
    EXPECT_EQ(getRow(table, 0), QStringList({"1", "10 qmm", "(20, 41, -6) mm", "(0, 0, 1)", "45"}));
    m_Scene->setMeasuring(1);
}

TEST_F(PanelsTest, ExactNumbersOfAResultWinOverItsText)
{
    const JobPointer job = makeJob("job");
    const auto result = std::make_shared<GridJob::GridResultEntry>();
    // The result only points to this vector, so it is declared before the table and outlives it.
    const zeb::math::Vector4 position(scale(), 0, 0.25 * scale(), 1);
    // The position here disagrees with the vector, so the row tells which one was used. No
    // direction is set, and that one must still come from the text.
    result->info = "0 0 1 || 8.83883 0 2.20971 || 0.10472";
    result->position = &position;
    result->selfAngle = 6 * M_PI / 180;
    job->setResults({result});
    const GridJobWidget table(job);
    EXPECT_EQ(getRow(table, 0).mid(GridJobWidget::Position), QStringList({"(1, 0, 0.25) mm", "(0, 0, 1)", "6"}));
}

TEST_F(PanelsTest, TickedResultsAreOfferedForRefinement)
{
    // The comma and the brackets of the name also separate the arguments of a command, so the form
    // shows whether the name gets through whole. The five results are all empty with an area of 0.
    const JobPointer job = makeJob("a, (1)", std::vector<std::pair<QString, double>>(5));
    GridJobWidget table(job);
    QAction* const refine = table.actions().front();
    refine->trigger();
    EXPECT_THAT(takeConsole(), HasSubstr("no selection"));

    for (const int row : {0, 3, 4})
        table.model()->setData(table.model()->index(row, GridJobWidget::Refine), Qt::Checked, Qt::CheckStateRole);
    // The form must open even while the models are locked, as filling it in moves nothing.
    m_Scene->transformLock();
    refine->trigger();
    m_Scene->transformUnlock();
    auto* const form = Overseer::getMainWindow()->findChild<zeb::main::ParameterForm*>();
    ASSERT_TRUE(form);
    // The first field holds the job and the last the ticked rows, so rows 0, 3 and 4 have to
    // arrive as [0,3,4].
    QStringList shown;
    for (const QLineEdit* const field : form->findChildren<QLineEdit*>())
        shown << field->text();
    EXPECT_EQ(shown.front(), "a, (1)");
    EXPECT_EQ(shown.back(), "[0,3,4]");
    form->close();
    // A tick belongs to a row, and an update can put another result there, so the ticks are taken
    // away.
    table.updateResults();
    EXPECT_EQ(table.model()->index(0, GridJobWidget::Refine).data(Qt::CheckStateRole), Qt::Unchecked);
}

namespace {

// Dock and list belong to the main window and outlive each test. SetUp therefore waits until the
// list shows exactly its own three jobs, and TearDown until it is empty.
struct JobListTest : PanelsTest
{
    void SetUp() override
    {
        PanelsTest::SetUp();
        for (const char* const name : {"first", "second", "third"})
            m_Manager.addGridJob(makeJob(name));
        dock->show();
        EXPECT_SOON(getNames(), QStringList({"first", "second", "third"}));
    }
    void TearDown() override
    {
        // The list follows the manager with a delay, so hiding the dock and taking down the scene
        // wait for it.
        m_Manager.clearGridJobs();
        EXPECT_SOON(list->count(), 0);
        dock->hide();
        PanelsTest::TearDown();
    }

    QStringList getNames() const
    {
        QStringList names;
        for (int row = 0; row < list->count(); ++row)
            names << list->item(row)->text();
        return names;
    }
    QModelIndex at(int row) const { return list->model()->index(row, 0); }
    // Looks at titles and visibility, because the main window may hold other sub windows and
    // closed ones that are not yet deleted.
    static QStringList getResultWindows()
    {
        QStringList titles;
        for (const auto* window : Overseer::getMainWindow()->findChildren<QMdiSubWindow*>())
            if (window->isVisible() && window->windowTitle().startsWith("Indentation Results"))
                titles << window->windowTitle();
        return titles;
    }

    // Both are looked up while the fixture is constructed, before SetUp. The dock must be declared
    // first, since the list is searched in it.
    QDockWidget* const dock = Overseer::findDockWidget("Gridjobs");
    QListWidget* const list = dock->findChild<QListWidget*>();
};

} // namespace

TEST_F(JobListTest, ADoubleClickShowsResultsAndGridOfOneJob)
{
    using zeb::scene::indentation::SceneGrid;
    // As a project leaves it behind.
    m_Scene->addElement(new SceneGrid("SceneGrid"));
    // A double click would bring a grid into the scene, so under the lock it must do nothing at
    // all.
    m_Scene->transformLock();
    zeb::test::doubleClick(*list, at(0));
    EXPECT_TRUE(getResultWindows().isEmpty());
    m_Scene->transformUnlock();
    // Each job gets a window of its own, but there is one grid for all of them: the one left over
    // and that of the first job have to make way.
    for (const int row : {0, 1})
        zeb::test::doubleClick(*list, at(row));
    EXPECT_EQ(getResultWindows(), QStringList({"Indentation Results first", "Indentation Results second"}));
    EXPECT_EQ(m_Scene->getSceneElementsOfType(SceneGrid::TypeName).size(), 1u);

    // The tile is the moving element of all three jobs, so they go with it, and so do their
    // windows and the grid. The sum is zero only if both windows and rows are gone.
    run("removesceneelement(tile)");
    EXPECT_SOON(getResultWindows().size() + list->count(), 0);
    EXPECT_EQ(m_Scene->getSceneElementsOfType(SceneGrid::TypeName).size(), 0u);
}

TEST_F(JobListTest, DeletesTheCurrentJobWhenTheUserAgrees)
{
    const auto deleteSecond = [this] { zeb::test::chooseFromMenu(*list, at(1), "Delete"); };
    // The menu acts on the current row, so this has to be the one that is clicked.
    list->setCurrentRow(1);
    EXPECT_EQ(zeb::test::answerBox(QMessageBox::No, deleteSecond), "Are you sure you want delete the selected job?");
    EXPECT_EQ(m_Manager.getGridJobs().size(), 3u);
    zeb::test::answerBox(QMessageBox::Yes, deleteSecond);
    EXPECT_SOON(getNames(), QStringList({"first", "third"}));
    // Without the minor questions the job goes at once. There is no answerBox here, so a box that
    // still came up would hold up the test.
    zebSettings()->setValue("settings/minorsecurityquestions", false);
    list->setCurrentRow(0);
    zeb::test::chooseFromMenu(*list, at(0), "Delete");
    EXPECT_SOON(getNames(), QStringList({"third"}));
}

TEST_F(JobListTest, AMacroCallsJobsByTheirNumbersSinceNamesHoldTheTime)
{
    // The fourth job beside the three of the fixture. It is made before the recorder starts, so
    // the macro has to refer to a job that it has not created.
    ASSERT_TRUE(run(SmallJob));
    const JobPointer job = m_Manager.getGridJobs().back();
    zeb::main::MacroRecorder& recorder = *Overseer::getCommandProcessor()->getMacroRecorder();
    recorder.start();
    Overseer::executeNativeCommand("refine(\"" + job->getName() + "\",1,5,0,2,0,0.5,1,1,0,1,[3])");
    // The command runs in the background. First the refined job must arrive as the fifth, then the
    // lock must go, since a result cannot be placed before that.
    EXPECT_SOON(list->count(), 5);
    EXPECT_SOON(m_Scene->isTransformLocked(), false);
    GridJobWidget table(job);
    zeb::test::doubleClick(table, table.model()->index(1, 0));
    const auto placed = positionOf(*find("tile"));
    list->setCurrentRow(2);
    zeb::test::answerBox(QMessageBox::Yes, [this] { zeb::test::chooseFromMenu(*list, at(2), "Delete"); });
    // Numbers count back from the newest job. The job was 0 when it was refined and 1 once the
    // refined one was there; "third" then had the two newer ones behind it and so was 2.
    EXPECT_SOON(recorder.getLines(),
                QStringList({"refine(0,1,5,0,2,0,0.5,1,1,0,1,[3])", "showgridresult(1,1)", "deletegridjob(2)"}));
    recorder.stop();

    // Moved away so that the equality below can only come from the command and not from the view
    // before.
    place(find("tile"), {1, 2, 3});
    ASSERT_TRUE(run("showgridresult(1,1)"));
    EXPECT_EQ(positionOf(*find("tile")), placed);
    // Four jobs are left with the numbers 0 to 3, so 3 is the oldest, "first".
    ASSERT_TRUE(run("deletegridjob(3)"));
    EXPECT_SOON(getNames().first(), QString("second"));
    takeConsole();
    // Three jobs remain with the numbers 0 to 2. So 1000 is beyond the results of a job, 3 is
    // beyond the jobs, and "first" has just been deleted.
    for (const char* const refused : {"showgridresult(1,1000)", "showgridresult(3,0)", "deletegridjob(first)"}) {
        run(refused);
        EXPECT_THAT(takeConsole(), HasSubstr("not found")) << refused;
    }
}

TEST_F(JobListTest, AMacroOrdersResultsAnewWhereTheUserHas)
{
    ASSERT_TRUE(run(SmallJob));
    const JobPointer job = m_Manager.getGridJobs().back();
    job->showResults();
    auto* const window = Overseer::getMainWindow()->findChild<GridJobMainWidget*>();
    auto& table = *window->findChild<GridJobWidget*>();
    // Reads the areas as the open table shows them, so the comparisons below also cover that the
    // table is refreshed.
    const auto getAreas = [&table] {
        QStringList areas;
        for (int row = 0; row < table.model()->rowCount(); ++row)
            areas << getRow(table, row)[GridJobWidget::Area];
        return areas;
    };
    const QStringList whole = getAreas();
    auto& tile = static_cast<zeb::scene::SceneVCGModel&>(*find("tile"));
    // With a face selected, only that one counts for the areas, which changes the sizes and so
    // perhaps the order of the rows.
    tile.addFaceSelection(std::vector<unsigned>{0});
    zeb::main::MacroRecorder& recorder = *Overseer::getCommandProcessor()->getMacroRecorder();
    recorder.start();
    window->findChild<QPushButton*>()->click();
    EXPECT_EQ(recorder.getLines(), QStringList("updategridjob(0)"));
    recorder.stop();
    const QStringList selected = getAreas();
    EXPECT_NE(selected, whole);
    // The command measures by the selection of the moment, not by that of the recording. Without
    // one it gives the first list again, and with the same face the second.
    tile.clearFaceSelection();
    ASSERT_TRUE(run("updategridjob(0)"));
    EXPECT_EQ(getAreas(), whole);
    tile.addFaceSelection(std::vector<unsigned>{0});
    ASSERT_TRUE(run("updategridjob(0)"));
    EXPECT_EQ(getAreas(), selected);
    run("updategridjob(gone)");
    EXPECT_THAT(takeConsole(), HasSubstr("job not found"));
}

TEST_F(JobListTest, TheMenuOffersOnlyDeletingWhileModelsAreMoved)
{
    // Collects the entries that can be chosen and closes the menu again, so the next call opens a
    // fresh one.
    const auto getEntries = [this] {
        QStringList enabled;
        QMenu* const menu = zeb::test::openMenu(*list, {1, 1});
        for (const QAction* const entry : menu->actions())
            if (entry->isEnabled())
                enabled << entry->text();
        menu->close();
        return enabled;
    };
    // This comes before a row is made current, as the menu needs a current job to act on.
    EXPECT_EQ(zeb::test::openMenu(*list, {1, 1}), nullptr) << "no job is current";
    list->setCurrentRow(2);
    EXPECT_EQ(getEntries(), QStringList({"Delete", "Open", "Refine"}));
    m_Scene->transformLock();
    EXPECT_EQ(getEntries(), QStringList({"Delete"}));
    m_Scene->transformUnlock();
}

namespace {

/// What the user does in the dialog.
struct Dialog
{
    explicit Dialog(IndentationGUI& gui)
        : gui(gui)
    {
    }

    // Finds a field by its object name. The name must exist with this type, because the pointer
    // found is dereferenced at once.
    template <class Field = QDoubleSpinBox>
    Field& get(const QString& name) const
    {
        return *gui.findChild<Field*>(name);
    }
    // Goes by the shown text. A combo box that cannot be edited ignores a text it does not have,
    // so a wrong name would leave the old choice in place.
    void choose(const QString& fixed, const QString& moving) const
    {
        get<QComboBox>("cbStatic").setCurrentText(fixed);
        get<QComboBox>("cbMoving").setCurrentText(moving);
    }
    /// One direction and a single self angle.
    void makeSmall() const
    {
        for (const char* const name : {"sbPolarStart", "sbPolarEnd", "sbAzimuthalStart", "sbAzimuthalEnd"})
            get(name).setValue(90);
        get("sbDirectionStepping").setValue(30);
        get("sbPointDistance").setValue(2);
    }
    // The preview follows the fields only after this click, so tests that change fields have to
    // call it before they use the slider or Ok.
    void update() const { get<QPushButton>("btnUpdate").click(); }
    QString getCount() const { return get<QLabel>("txtCollisionCount").text(); }
    QPushButton& getOk() const { return *gui.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok); }

    // Valid only while the dialog is open, so a Dialog must not be kept beyond the callback that
    // gets it.
    IndentationGUI& gui;
};

struct SetupTest : PanelsTest
{
    void TearDown() override
    {
        m_Manager.clearGridJobs();
        PanelsTest::TearDown();
    }

    // Opens the dialog, empty or for a given job, and hands it to the callback. Whatever the
    // callback leaves open is cancelled, so the call returns in any case; after a click on Ok the
    // dialog is already hidden and is left alone.
    static void setUp(const std::function<void(const Dialog&)>& use, const JobPointer& job = nullptr)
    {
        answer<IndentationGUI>([&job] { StartIndentation::showSetupDialog(job); },
                               [&use](IndentationGUI& gui) {
                                   const Dialog dialog(gui);
                                   use(dialog);
                                   if (gui.isVisible())
                                       gui.reject();
                               });
    }

    /// Which elements there are, where, and whether they are visible.
    std::map<QString, std::pair<std::vector<double>, bool>> readScene() const
    {
        // Taken before and after a dialog, two of these are equal only if no element was added,
        // removed, moved or hidden in between.
        std::map<QString, std::pair<std::vector<double>, bool>> scene;
        for (const auto& element : m_Scene->getElementList())
            scene[element->getName()] = {positionOf(*element), element->isVisible()};
        return scene;
    }
};

} // namespace

TEST_F(SetupTest, OkStartsFromTheModelsOwnPlacesWhateverTheyAreCalled)
{
    // As the names of their files may be.
    find("plate")->setName("a, (1)");
    // A percent sign with a digit looks like a place holder to QString::arg, and comma and
    // brackets look like separators of a command. Neither may spoil the command that Ok builds
    // from the names.
    find("tile")->setName("part%5");
    const auto before = readScene();
    setUp([this](const Dialog& dialog) {
        // Ok is available only after an update has found positions for the models chosen.
        EXPECT_FALSE(dialog.getOk().isEnabled());
        dialog.choose("a, (1)", "part%5");
        dialog.makeSmall();
        dialog.update();
        EXPECT_TRUE(dialog.getOk().isEnabled());
        // The slider moves the tile to a position of the preview. Ok is clicked with the tile
        // still there, so the run must first get it back to its own place at a height of 3.
        dialog.get<QSlider>("slPosition").setValue(2);
        EXPECT_NE(positionOf(*find("part%5"))[2], 3 * scale());
        dialog.getOk().click();
    });
    EXPECT_SOON(m_Manager.getGridJobs().size(), 1u);
    const JobPointer job = getJob();
    EXPECT_EQ(job->getStaticElement()->getName(), "a, (1)");
    EXPECT_EQ(job->getMovingElement()->getName(), "part%5");
    EXPECT_DOUBLE_EQ(job->getMobilePose()->transform(2, 3), 3 * scale());
    EXPECT_SOON(m_Scene->isTransformLocked(), false);
    // The run leaves its grid in the scene, which would count as an additional element in the
    // comparison.
    m_Manager.removeSceneGrids();
    EXPECT_EQ(readScene(), before);
}

TEST_F(SetupTest, CancelPutsTheSceneBack)
{
    // Hidden beforehand, so that the button below makes it visible. Cancelling then has to undo
    // opposite changes: the plate is hidden again and the tile is shown again.
    find("plate")->setVisible(false);
    m_Contacts.setCollisionActivation(true);
    const auto before = readScene();
    setUp([this](const Dialog& dialog) {
        // The moves of the preview must not start a search for contacts, so this is off while the
        // dialog is open and comes back after it.
        EXPECT_FALSE(m_Contacts.getCollisionActivation());
        dialog.choose("plate", "tile");
        dialog.makeSmall();
        dialog.update();
        dialog.get<QSlider>("slPosition").setValue(1);
        dialog.get<QPushButton>("btnHideStatic").click();
        dialog.get<QPushButton>("btnHideMoving").click();
        EXPECT_TRUE(find("plate")->isVisible());
        EXPECT_FALSE(find("tile")->isVisible());
        // The preview brings these two elements into the scene; the comparison after the dialog
        // shows that they are gone.
        EXPECT_TRUE(find("SceneGrid") && find("SceneGridInfo"));
    });
    EXPECT_EQ(readScene(), before);
    EXPECT_TRUE(m_Contacts.getCollisionActivation());
    EXPECT_TRUE(m_Manager.getGridJobs().empty());
}

TEST_F(SetupTest, ARunThatAScriptStartsWaitsForTheDialog)
{
    setUp([this](const Dialog& dialog) {
        dialog.choose("plate", "tile");
        dialog.makeSmall();
        dialog.update();
        dialog.get<QSlider>("slPosition").setValue(1);
        // Sent while the slider holds the tile at a place of the preview. If the run began now, it
        // would take that place for the tile's own.
        Overseer::executeNativeCommand(dialog.gui.getCommand());
        QTest::qWait(100);
        EXPECT_TRUE(m_Manager.getGridJobs().empty());
    });
    EXPECT_SOON(m_Manager.getGridJobs().size(), 1u);
    // The height of 3 shows that the run began only after the dialog had put the tile back.
    EXPECT_DOUBLE_EQ(getJob()->getMobilePose()->transform(2, 3), 3 * scale());
    EXPECT_SOON(m_Scene->isTransformLocked(), false);
}

TEST_F(SetupTest, MovesOfTheUserStayButNotThoseOfThePreview)
{
    run("selectsceneelements([tile])");
    run("addtrajectorygroup");
    const std::vector<double> before = positionOf(*find("tile"));
    setUp([&](const Dialog& dialog) {
        const auto& names = dialog.get<QComboBox>("cbStatic");
        // The tile is not offered by itself once it is in a group; the group stands for it, as the
        // first entry.
        EXPECT_EQ(names.count(), 2) << "the group and the plate";
        dialog.choose("plate", names.itemText(0));
        dialog.makeSmall();
        dialog.update();
        dialog.get<QSlider>("slPosition").setValue(1);
        EXPECT_NE(positionOf(*find("tile")), before);
        // A move made by command while a preview is shown. The next step of the slider and the end
        // of the dialog must take back only what the preview did.
        run("translate(plate,1,0,0,0)");
        dialog.get<QSlider>("slPosition").setValue(2);
    });
    EXPECT_EQ(positionOf(*find("tile")), before);
    EXPECT_DOUBLE_EQ(positionOf(*find("plate"))[0], scale());
}

TEST_F(SetupTest, AJobOpensWithItsPlaneOrTellsWhatHasBecomeOfThis)
{
    run("addindentationplane");
    run("addindentationplane");
    // The second plane is taken, so the dialog cannot come to the right one merely by choosing the
    // first.
    const QString plane = m_Scene->getSceneElementsOfType("SceneIndentationPlane").back()->getName();
    run("startindentation([plate,tile," + plane + "],2,60,60,0,60,0,90,[0,0,1],32,40,0.25,1,5,0,0)");
    // The job was made under the old name and must still lead to the same plane.
    run("renamesceneelement(" + plane + ",lid)");
    setUp(
        [](const Dialog& dialog) {
            EXPECT_EQ(dialog.get<QComboBox>("cbPlane").currentText(), "lid");
            EXPECT_EQ(dialog.get<QLabel>("refusal").text(), "");
            EXPECT_TRUE(dialog.getOk().isEnabled());
        },
        getJob());
    // A plane that has moved no longer fits the grid of the job, which the dialog has to say. It
    // names the plane as it is called now.
    place(find("lid"), {0, 0, 1});
    setUp([](const Dialog& dialog) { EXPECT_TRUE(dialog.get<QLabel>("refusal").text().contains("'lid' was moved")); },
          getJob());
    // Without its plane the job cannot be set up as it was, so here Ok is disabled as well.
    m_Scene->removeElement(find("lid").get());
    setUp(
        [](const Dialog& dialog) {
            EXPECT_TRUE(dialog.get<QLabel>("refusal").text().contains("'lid'"));
            EXPECT_FALSE(dialog.getOk().isEnabled());
        },
        getJob());
}

TEST_F(SetupTest, AMacroPutsANewPlaneWhereTheDialogDoes)
{
    // Away from the origin, so that a plane left where it was created would not pass.
    place(find("plate"), {1, 2, 3});
    zeb::main::MacroRecorder& recorder = *Overseer::getCommandProcessor()->getMacroRecorder();
    recorder.start();
    setUp([](const Dialog& dialog) { dialog.get<QPushButton>("btnAddPlane").click(); });
    const auto plane = m_Scene->getFirstSceneElementByType("SceneIndentationPlane");
    EXPECT_EQ(positionOf(*plane), positionOf(*find("plate")));
    // The command that adds a plane does not place it, so the macro needs the move as a second
    // line to end up the same.
    EXPECT_EQ(recorder.getLines(),
              QStringList({"addindentationplane", zeb::commands::scene::Transform::getCommandString(plane.get())}));
    recorder.stop();
}

TEST_F(SetupTest, ARefinementOpensWithAGridAroundTheRestingModel)
{
    run("startindentation([plate,tile],2,60,60,0,60,0,90,[0,0,1],1,100,0,0,5,0,0)");
    const JobPointer job = getJob();
    ASSERT_FALSE(job->getResults().empty());
    run("refine(\"" + job->getName() + "\",1,5,0.2,2,0.2,0.5,1,1,1,1)");
    // As after a look at a result.
    place(find("tile"), {1, 2, 3});
    setUp(
        [](const Dialog& dialog) {
            // Lets queued events run, so that the fields are read as they stay and not only as
            // they are at the opening.
            QTest::qWait(100);
            // The grid of a refinement cannot be made again from these fields. The dialog offers a
            // full one around the static model at size 100 and says so, and it can be started.
            EXPECT_EQ(dialog.get<QSlider>("slSize").value(), 100);
            EXPECT_TRUE(dialog.get<QLabel>("refusal").text().contains("around 'plate'"));
            EXPECT_TRUE(dialog.getOk().isEnabled());
        },
        m_Manager.getGridJobs().back());
}

TEST_F(SetupTest, AModelThatIsInAGroupByNowStaysThere)
{
    place(add("other", makeTile()), {3, 0, 3});
    run("startindentation([plate,tile],1,5,5,90,90,90,90,[0,0,1],16,30,0.25,1,10,0,10)");
    const JobPointer job = getJob();
    // The same models with their roles exchanged, so that the group will be the moving element of
    // one job and the static one of the other.
    run("startindentation([tile,plate],2,60,60,0,60,0,90,[0,0,1],1,100,0,0,5,0,0)");
    run("selectsceneelements([tile,other])");
    run("addtrajectorygroup");
    const QString group = find("tile")->getParentSceneElement()->getName();
    // Moves the group away from where both jobs knew the tile. Opening them must not bring it back
    // there.
    run("translate(" + group + ",0,2,0,0)");
    EXPECT_SOON(m_Scene->isTransformLocked(), false);
    // Done before the scene is noted, as the dialog would otherwise change it by removing these
    // grids.
    m_Manager.removeSceneGrids();
    const auto before = readScene();
    setUp(
        [&group](const Dialog& dialog) {
            // The tile can no longer be chosen alone, so its group takes its role, and the message
            // tells the user why.
            EXPECT_EQ(dialog.get<QComboBox>("cbStatic").currentText(), "plate");
            EXPECT_EQ(dialog.get<QComboBox>("cbMoving").currentText(), group);
            EXPECT_EQ(dialog.get("sbOffset").value(), 0.25);
            EXPECT_THAT(dialog.get<QLabel>("refusal").text().toStdString(), HasSubstr("in a group by now"));
            EXPECT_TRUE(dialog.getOk().isEnabled());
        },
        job);
    setUp(
        [&group](const Dialog& dialog) {
            EXPECT_EQ(dialog.get<QComboBox>("cbStatic").currentText(), group);
            EXPECT_EQ(dialog.get("sbPointDistance").value(), 2) << "though the grid lies elsewhere by now";
            EXPECT_THAT(dialog.get<QLabel>("refusal").text().toStdString(), HasSubstr("in a group by now"));
        },
        m_Manager.getGridJobs().back());
    EXPECT_EQ(readScene(), before);
}

TEST_F(SetupTest, TellsWhyThereIsNoPreview)
{
    run("addindentationplane");
    // High above both models, so that no position of the half sphere lies over the plane.
    run("translate(IndentationPlane,0,0,100,0)");
    setUp([](const Dialog& dialog) {
        // Updates the preview and checks what holds for any refusal, that Ok is disabled and that
        // there are no positions, before it returns the message.
        const auto getRefusal = [&dialog] {
            dialog.update();
            EXPECT_FALSE(dialog.getOk().isEnabled());
            EXPECT_EQ(dialog.getCount(), "0");
            return dialog.get<QLabel>("refusal").text();
        };
        dialog.choose("plate", "plate");
        EXPECT_EQ(getRefusal(), "Static element must be different from moving element.");
        dialog.choose("plate", "tile");
        dialog.get<QComboBox>("cbGridMode").setCurrentText("half sphere above indentation plane");
        EXPECT_EQ(getRefusal(), "no positions available");
        // The grid mode stays as it is and would still leave no positions. That another message
        // comes shows that the numbers are checked before positions are sought.
        dialog.get("sbDirectionZ").setValue(0);
        EXPECT_EQ(getRefusal(), "Invalid rotation vector");
        dialog.get("sbDirectionZ").setValue(1);
        dialog.get("sbDirectionStepping").setValue(0);
        EXPECT_EQ(getRefusal(), "direction stepping has to be greater then zero!");
        dialog.get("sbDirectionStepping").setValue(1);
        // The wording is left open here; there only has to be some message.
        dialog.get("sbPointDistance").setValue(0);
        EXPECT_NE(getRefusal(), "");
    });
}

TEST_F(SetupTest, AJobOpensAsItWasSetUp)
{
    // The angles are in radians, so 0.1 must appear as 5.72957795131 degrees. The direction is
    // shown divided by its largest part: (0.9, 1.2, 2) becomes (0.45, 0.6, 1).
    const Grid::ShieldInfo info{0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, -0.8, 0.9, {0.9, 1.2, 2, 0}};
    // Half the sum of both diameters is what the slider calls 100, so a radius of 0.29 times this
    // must be read as 29.
    const double whole = (find("plate")->getBoundingSphereDiameter() + find("tile")->getBoundingSphereDiameter()) / 2;
    const auto grid = std::make_shared<Grid>(Grid::CenterCenterCylinder, Grid::Points(1), Grid::Points(1), 3, true,
                                             info, QString(), 0.0625 * scale(), 0.29 * whole, -1.5 * scale());
    const auto job = std::make_shared<GridJob>(find("plate"), find("tile"), grid);
    // Moved after the job has noted the places. Opening the job has to bring the tile back, as the
    // check behind the dialog shows.
    place(find("tile"), {1, 2, 3});
    zeb::main::MacroRecorder& recorder = *Overseer::getCommandProcessor()->getMacroRecorder();
    recorder.start();
    setUp(
        [this](const Dialog& dialog) {
            EXPECT_EQ(dialog.get<QComboBox>("cbStatic").currentText(), "tile");
            EXPECT_EQ(dialog.get<QComboBox>("cbMoving").currentText(), "plate");
            EXPECT_EQ(dialog.get<QComboBox>("cbGridMode").currentText(), "center center cylinder");
            EXPECT_EQ(dialog.get<QSlider>("slSize").value(), 29);
            EXPECT_EQ(dialog.get("sbPointDistance").text(), "0.0625 mm");
            EXPECT_EQ(dialog.get("sbOffset").text(), "-1.50 mm");
            EXPECT_EQ(dialog.get<QSpinBox>("sbParallel").value(), 3);
            EXPECT_EQ(dialog.get("sbDirectionY").text(), "y: 0.60");
            EXPECT_NEAR(dialog.get("sbDirectionStart").value(), -0.8 * 180 / M_PI, 1e-6);
            EXPECT_TRUE(dialog.getOk().isEnabled());
            // The command carries more digits than the fields show, so a job set up again does not
            // drift by rounding.
            EXPECT_THAT(dialog.gui.getCommand().toStdString(),
                        HasSubstr("[tile,plate],0.0625,5.72957795131,11.4591559026,17.1887338539,22.9183118052,"
                                  "28.6478897565,34.3774677078,[0.45,0.6,1],16,29,-1.5,3,40.1070456592,"
                                  "-45.8366236105,51.5662015618)"));
        },
        job);
    EXPECT_EQ(positionOf(*find("tile")), (std::vector<double>{0, 0, 3 * scale()}));
    // Only the tile had to be moved back, so the macro gets one line; the plate was still in its
    // place and adds none.
    EXPECT_EQ(recorder.getLines(), QStringList(zeb::commands::scene::Transform::getCommandString(find("tile").get())));
    recorder.stop();

    // Called directly and not through setUp, since no dialog may open here and nothing would be
    // there to answer. Both refusals go to the console.
    m_Scene->transformLock();
    StartIndentation::showSetupDialog(job);
    EXPECT_THAT(takeConsole(), HasSubstr("while a calculation is running"));
    m_Scene->transformUnlock();
    run("removesceneelement(tile)");
    StartIndentation::showSetupDialog(job);
    EXPECT_THAT(takeConsole(), HasSubstr("selected model is not available"));
}

TEST_F(SetupTest, TheGridOfAScanInMicrometresCanBeHad)
{
    // One millimetre then reads as 2500, so the fields must take and write numbers far larger than
    // usual.
    m_Scene->setMeasuring(2500);
    setUp([this](const Dialog& dialog) {
        EXPECT_GT(dialog.get("sbPointDistance").value(), 2000);
        dialog.choose("plate", "tile");
        dialog.makeSmall();
        // Must reach the command with all its digits, neither cut to a limit of the field nor
        // written with an exponent.
        dialog.get("sbPointDistance").setValue(12345678.5);
        dialog.get<QComboBox>("cbGridMode").setCurrentText("center center cylinder");
        dialog.get("sbOffset").setValue(-2500);
        EXPECT_THAT(dialog.gui.getCommand().toStdString(), HasSubstr(",12345678.5,"));
        EXPECT_THAT(dialog.gui.getCommand().toStdString(), HasSubstr(",-2500,"));
    });
    m_Scene->setMeasuring(1);
}

TEST_F(SetupTest, AJobOpensWithItsGroupAsItStoodBeforeAResultWasViewed)
{
    // A turn of its own inside the group, so that the tile's matrix is more than a move and a
    // wrong order of products would show.
    find("tile")->setTransformMatrix(find("tile")->getTransformMatrix() * Matrix4::createRotation({0, 0, 1, 0}, 0.3));
    run("selectsceneelements([tile])");
    run("addtrajectorygroup");
    const QString group = find("tile")->getParentSceneElement()->getName();
    const Matrix4 before = find("tile")->getTransformMatrix();
    // It stays a member there.
    run("addclippingplane");
    run("addchild(" + group + ",[ClippingPlane])");
    // The tile now hangs below the plane, which hangs below the group, so its matrix depends on
    // more than one parent.
    run("addchild(ClippingPlane,[tile])");
    // The group is once the moving and once the static model of the job.
    for (const QString& names : {"plate," + group, group + ",plate"}) {
        SCOPED_TRACE(names.toStdString());
        // Results with the self angles 0, 20 and 40.
        ASSERT_TRUE(run("startindentation([" + names + "],1,5,5,90,90,90,90,[0,0,1],16,30,0.25,0,20,0,40)"));
        const JobPointer job = m_Manager.getGridJobs().back();
        ASSERT_FALSE(job->getResults().empty());
        // Only the results at 40 degrees pass, which are 0.698 in radians; 20 degrees are 0.349.
        // Viewing them leaves the group turned and moved away from its place.
        for (const GridJob::Result& result : job->getResults())
            if (result->selfAngle > 0.5)
                m_Manager.viewJobEntry(job, result);
        // Nothing is done in the dialog: opening and cancelling it must be enough to put the group
        // back as it stood when the job was made.
        setUp([](const Dialog&) {}, job);
        const Matrix4 after = find("tile")->getTransformMatrix();
        // Compared entry by entry with a small tolerance, as turning there and back leaves
        // rounding errors.
        for (unsigned i = 0; i < 16; ++i)
            EXPECT_NEAR(after[i], before[i], 1e-9) << i;
    }
}
