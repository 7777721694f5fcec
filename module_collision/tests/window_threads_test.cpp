/*
 * Tests edits of contact groups, the commands for steps, and the panel and window that show them
 * while steps come and go. StepsTest makes steps straight from lists of faces, without a
 * detection. WindowTest adds the open window and drives it as a user would, by clicks, keys, menu
 * entries and dialogs, and then compares the table with the groups behind it. Changes that come
 * from commands or the scene may reach the widgets later, so these are awaited with EXPECT_SOON.
 * Pointers to groups hold only until their step is deleted or a project is loaded.
 */
#include "kernel/gui/qcolorframe.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/gui/collisionwindow.h"
#include "module_collision/gui/groupstable.h"
#include "module_collision/tests/fixtures.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/tree/measuresystem.h"
#include "tests/support/userinput.h"

#include <QtWidgets>

using namespace zeb::collision;
using namespace zeb::collision::fixtures;
using namespace zeb::test;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::gui::QColorFrame;
using zeb::gui::collision::CollisionWindow;
using zeb::gui::collision::GroupsTable;
using zeb::main::Overseer;

namespace {

/// Three groups "0", "1" and "2" when they are the first step.
const std::vector<int> Patches{0, 1, 6, 7, 100};

// Without a place to look, it searches the widget that holds the groups table, so the window must
// have been opened once. An empty name matches the first child of the type. The exception ends
// just the one test, where a null reference would end the program.
template <class Widget>
Widget& find(const QString& name = {}, const QWidget* within = nullptr)
{
    within = within ? within : Overseer::getMainWindow()->findChild<GroupsTable*>()->parentWidget();
    auto* const widget = within->findChild<Widget*>(name);
    return widget ? *widget : throw std::out_of_range("no such widget");
}

QDockWidget* openColorPanel(const ModelHandle& model)
{
    zeb::scene::_GlobalScene()->setFocus(model.get());
    QCoreApplication::processEvents();
    actionOf("setelementtimestepcolor")->trigger();
    return Overseer::findDockWidget(model->getName() + " overlay color");
}

class StepsTest : public PlatesTest
{
protected:
    /// Gives these faces of A to each new step, and none of B.
    void addSteps(const std::vector<int>& faces, int count = 1)
    {
        for (int i = 0; i < count; ++i) {
            addStep(groupsOf(m_A), faces);
            addStep(groupsOf(m_B), {});
            m_Handler->syncTimeT();
        }
    }
    static void select(const ModelHandle& model, const std::vector<unsigned>& faces) { model->addFaceSelection(faces); }
    std::vector<std::vector<int>> facesAt(unsigned long t) const
    {
        std::vector<std::vector<int>> faces;
        for (const CollisionGroup* group : stepOf(m_A, t))
            faces.push_back(indicesOf(m_A, group->getFaces()));
        return faces;
    }
    using Faces = std::vector<std::vector<int>>;
};

TEST_F(StepsTest, AChangeTravelsForwardUntilASuccessorDiffers)
{
    constexpr int Steps = 5000;
    CollisionGroups& groups = groupsOf(m_A);
    for (int i = 0; i < Steps; ++i)
        addStep(groups, {0, 100});
    // Groups continue those of the step before and take over their names. This changes the name in
    // step 4998 alone, so it no longer agrees with the steps before it.
    stepOf(m_A, Steps - 2)[1]->setName("B");
    // Renaming sorts a step anew, which moves "#A" from index 1 to 0, so the groups are held by
    // pointer.
    const CollisionGroup* const group = stepOf(m_A, 2)[1];
    const CollisionGroup* const last = stepOf(m_A, Steps - 1)[1];

    // The name reaches steps 2 to 4997 and stops at "B" in 4998, so the last step keeps "1"
    // although it had the old name. Step 1 lies before the change and stays too.
    EXPECT_TRUE(edits::rename(groups, 2, group, "#A"));
    EXPECT_THAT(namesOf(stepOf(m_A, 1)), ElementsAre("0", "1"));
    EXPECT_THAT(namesOf(stepOf(m_A, Steps - 3)), ElementsAre("#A", "0"));
    EXPECT_THAT(namesOf(stepOf(m_A, Steps - 2)), ElementsAre("0", "B"));
    EXPECT_EQ(last->getName(), "1");

    // Each property is compared for itself: the group in 4998 differs in its name only, so these
    // three go through to the end.
    edits::setColor(groups, 2, group, Qt::gray);
    edits::setNormalInverted(groups, 2, group, true);
    edits::setRightAligned(groups, 2, group, true);
    EXPECT_TRUE(last->getColor() == Qt::gray && last->isNormalInverted() && last->isRightAligned());
    EXPECT_FALSE(stepOf(m_A, Steps - 1)[0]->isNormalInverted() || stepOf(m_A, 1)[1]->isRightAligned());
    EXPECT_FALSE(edits::rename(groups, 3, group, "of another step"));
}

TEST_F(StepsTest, MergingStopsAtAGroupThatIsGone)
{
    addSteps(Patches);
    const GroupList& step = stepOf(m_A, 0);
    const CollisionGroup stranger;
    // The first two are merged before the stranger is met. They stay merged, and the group behind
    // it is not touched.
    EXPECT_FALSE(edits::merge(groupsOf(m_A), 0, {step[0], step[1], &stranger, step[2]}));
    EXPECT_EQ(facesAt(0), (Faces{{0, 1, 6, 7}, {100}}));
}

TEST_F(StepsTest, SelectedFacesBecomeAStepOrAreSubordinated)
{
    const ModelHandle third = addPlate("C", {50, 0, 0});
    select(m_A, {0, 1, 100});
    EXPECT_TRUE(run("subordinateFaces"));
    EXPECT_EQ(m_Handler->getSubordinatedFaces(), facesOf(m_A, {0, 1, 100}));

    m_Scene->setChanged(false);
    EXPECT_TRUE(run("createtimestepfromselection"));
    EXPECT_EQ(facesAt(0), (Faces{{0, 1}, {100}}));
    EXPECT_TRUE(stepOf(m_B, 0).empty() && stepOf(third, 0).empty());
    EXPECT_FALSE(m_A->isFaceSelected());
    EXPECT_TRUE(m_Scene->isChanged());
    run("subordinateFaces");
    EXPECT_THAT(m_Handler->getSubordinatedFaces(), IsEmpty());
}

TEST_F(StepsTest, FacesAreDeletedFromARangeOfSteps)
{
    addSteps(Patches, 3);
    select(m_A, {0, 100});
    // The last step is 2: the ranges begin below 0, run backwards or end behind the last step. The
    // texts follow the messages letter by letter.
    for (const auto& [range, line] :
         {std::pair{"(-1,0)", "less then 0"}, {"(2,1)", "larger than"}, {"(0,3)", "larger then"}}) {
        run(QString("deletefacesfromtimesteps") + range);
        EXPECT_THAT(takeConsole(), HasSubstr(line));
    }
    m_Handler->lock();
    // Has to do nothing while locked, which shows below in steps 0 and 2 being whole.
    run("deletefacesfromtimesteps");
    m_Handler->unLock();

    // In step 1, {0, 1} shrinks to {1} and {100} goes altogether. Its successor in step 2 stays,
    // but has to lose the pointer to it.
    run("deletefacesfromtimesteps(1,1)");
    EXPECT_EQ(facesAt(0), (Faces{{0, 1}, {6, 7}, {100}}));
    EXPECT_EQ(facesAt(1), (Faces{{1}, {6, 7}}));
    EXPECT_EQ(facesAt(2), facesAt(0));
    EXPECT_THAT(stepOf(m_A, 2)[2]->getPreCursors(), IsEmpty());
    EXPECT_TRUE(m_A->isFaceSelected());
}

TEST_F(StepsTest, TheColorPanelFollowsItsModelAndGoesWithAnyElement)
{
    Overseer::getMainWindow()->show();
    addSteps(Patches, 2);
    groupsOf(m_A).setUseOverlayColor(true);
    QPointer<QDockWidget> dock = openColorPanel(m_A);
    ASSERT_TRUE(dock);
    // Belongs to the dock and must not be used once the lock below has removed it. The QPointer
    // turns null by itself then.
    auto& frame = find<QColorFrame>({}, dock);
    EXPECT_EQ(frame.getColor(), groupsOf(m_A).getOverlayColorTimeT(0));
    EXPECT_TRUE(find<QCheckBox>({}, dock).isChecked());
    find<QCheckBox>({}, dock).click();
    EXPECT_FALSE(groupsOf(m_A).overlayColorEnabled());

    addSteps(Patches);
    EXPECT_SOON(find<QSlider>({}, dock).maximum(), 2);
    find<QSlider>({}, dock).setValue(2);
    emit frame.colorSelected(Qt::gray, nullptr);
    EXPECT_EQ(groupsOf(m_A).getOverlayColorTimeT(2), QColor(Qt::gray));
    run("setelementtimestepcolor(A,2,1,2,3)");
    EXPECT_SOON(frame.getColor(), QColor(1, 2, 3));
    run("renamesceneelement(A,jaw)");
    EXPECT_SOON(dock->windowTitle(), "jaw overlay color");

    fire(zeb::events::LOCK_COLLISIONTOOLS);
    fire(zeb::events::UNLOCK_COLLISIONTOOLS);
    EXPECT_FALSE(dock);
    dock = openColorPanel(m_A);
    ASSERT_TRUE(dock);
    // The panel belongs to A, and the removal of B closes it all the same.
    m_Scene->removeElement(m_B.get());
    EXPECT_SOON(dock.isNull(), true);
}

class WindowTest : public StepsTest
{
protected:
    static void SetUpTestSuite()
    {
        // Columns are accepted only before the window is first shown, so they are registered once
        // for the suite and not in SetUp().
        for (const QString title : {"First", "Second"})
            Handler::getInstance()->getCollisionGui()->registerAdditionalTableColumn(
                {title, [title](auto*, auto*, CollisionGroup* group) { return title + group->getName(); }});
        Overseer::getMainWindow()->resize(1400, 950);
        Overseer::getMainWindow()->show();
    }
    void SetUp() override
    {
        StepsTest::SetUp();
        setSetting("settings/minorsecurityquestions", false);
        run("showcollisionviewer");
        // One entry for all models, then A and B. Waiting for them makes sure that the window has
        // caught up with the plates.
        EXPECT_SOON(find<QComboBox>().count(), 3);
    }

    static GroupsTable& table() { return find<GroupsTable>(); }
    static QModelIndex cell(int row, int column = GroupsTable::Name) { return table().model()->index(row, column); }
    static QStringList column(int column = GroupsTable::Name)
    {
        QStringList texts;
        for (int row = 0; row < table().model()->rowCount(); ++row)
            texts << cell(row, column).data().toString();
        return texts;
    }
    static void clickRow(int row, Qt::KeyboardModifiers keys = {}, int column = GroupsTable::ModelName)
    {
        table().scrollTo(cell(row, column));
        click(table(), cell(row, column), keys);
    }
    // Opens the context menu for the current selection and closes it again, while its actions stay
    // usable. What an action offers depends on the selection at that moment, so it has to be
    // fetched anew after each change.
    static QAction& entry(const QString& text)
    {
        QMenu& menu = *openMenu(table(), {1, 1});
        menu.close();
        for (QAction* action : menu.actions())
            if (action->text() == text)
                return *action;
        throw std::out_of_range("no such entry");
    }
    /// Which has to be offered, and to change the project.
    void edit(const QString& text)
    {
        m_Scene->setChanged(false);
        entry(text).trigger();
        EXPECT_TRUE(m_Scene->isChanged()) << text.toStdString();
    }
    static QSlider& slider() { return find<QSlider>("step"); }
    static QString area(const char* name = "area") { return find<QLabel>(name).text(); }
};

TEST_F(WindowTest, ListsTheChosenModelsWithTheirArea)
{
    EXPECT_EQ(area(), "0 qmm");
    EXPECT_FALSE(slider().isEnabled());
    detect();
    EXPECT_THAT(column(GroupsTable::ModelName), ElementsAre("B", "A"));
    EXPECT_THAT(column(GroupsTable::Triangles), ElementsAre("120", "120"));
    EXPECT_THAT(column(7), ElementsAre("Second0", "Second0"));
    EXPECT_EQ(area(), "120 qmm");

    run("renamesceneelement(A,All)");
    EXPECT_SOON(find<QComboBox>().itemText(1), "All");
    // Chosen by index, the model called "All" is listed alone: 60, not the 120 of both.
    find<QComboBox>().setCurrentIndex(1);
    EXPECT_EQ(area(), "60 qmm");
    EXPECT_TRUE(m_Handler->showCollisionGroupInTimeT(stepOf(m_B, 0)[0], 0));
    EXPECT_EQ(find<QComboBox>().currentIndex(), 0) << "as after a click on a contact of a model that is not listed";
    find<QComboBox>().setCurrentIndex(1);
    // 60 square millimetres / 645.16 = 0.0930002 square inches. The measure system is shared with
    // the other tests, so it is set back afterwards.
    zeb::util::MeasureSystem::getInstance()->setMetric(false);
    clickRow(0);
    EXPECT_EQ(area("selectedArea"), "0.0930002 sq in");
    zeb::util::MeasureSystem::getInstance()->setMetric(true);

    m_Handler->getCollisionGui()->registerAdditionalTableColumn({"Late", {}});
    EXPECT_THAT(takeConsole(), HasSubstr("only possible prior to the first show"));
}

TEST_F(WindowTest, TheBordersOfChosenGroupsGoWithTheWindow)
{
    detect();
    clickRow(0);
    const CollisionGroup& group = *stepOf(m_B, 0)[0];
    EXPECT_TRUE(group.isHighLighted());
    find<CollisionWindow>({}, Overseer::getMainWindow()).parentWidget()->close();
    EXPECT_FALSE(group.isHighLighted());
    // The row stayed selected while the window was closed, so its border returns.
    run("showcollisionviewer");
    EXPECT_TRUE(group.isHighLighted());
}

TEST_F(WindowTest, OffersModelsThatMoveTogetherAsOneEntry)
{
    detect();
    // A and B form one unit, which adds a fourth entry right after the one for all models.
    m_Handler->registerAdvancedCollisionGroupBinding([this](GroupBindingMap&, GroupBindingMap& byUnit) {
        byUnit[m_B.get()] = std::make_shared<ElementSet>(ElementSet{m_A.get(), m_B.get()});
    });
    m_Handler->getCollisionGui()->fillTable();
    EXPECT_SOON(find<QComboBox>().count(), 4);
    find<QComboBox>().setCurrentIndex(1);
    EXPECT_THAT(column(GroupsTable::ModelName), ElementsAre("B", "A"));
    // The handler outlives the test and the function above captures this, so it is replaced by an
    // empty one.
    m_Handler->registerAdvancedCollisionGroupBinding({});
}

TEST_F(WindowTest, ShowsTheStepThatTheViewsShow)
{
    const auto expectStep = [this](int step) {
        EXPECT_EQ(slider().value(), step);
        EXPECT_EQ(find<QSpinBox>("stepBox").value(), step);
        EXPECT_EQ(m_Handler->getCurrentCollisionTimeT(), unsigned(step));
    };
    addSteps(Patches, 6);
    expectStep(5);
    slider().setValue(2);
    addSteps(Patches);
    expectStep(2);
    const unsigned long elsewhere = 4;
    fire(zeb::events::COLLISION_TIMET_CHANGED, &elsewhere);
    expectStep(4);
    edit("Delete timestep");
    expectStep(3);

    fire(zeb::events::LOCK_COLLISIONTOOLS);
    // Of the steps 0 to 5 only 0 and 1 remain, so the 3 shown before is out of range and the last
    // step takes its place. The window was locked meanwhile and has to catch up when it opens.
    run("deletetimesteps(2,5)");
    fire(zeb::events::UNLOCK_COLLISIONTOOLS);
    EXPECT_FALSE(table().isVisible());
    run("showcollisionviewer");
    expectStep(1);

    setSetting("settings/minorsecurityquestions", true);
    answerBox(QMessageBox::No, [] { entry("Delete all timesteps").trigger(); });
    EXPECT_EQ(slider().maximum(), 1);
    answerBox(QMessageBox::Yes, [this] { edit("Delete all timesteps"); });
    EXPECT_THAT(column(), IsEmpty());
}

TEST_F(WindowTest, LettersBeginANameOrLookForARowAndAreNoShortcuts)
{
    const auto takes = [](Qt::KeyboardModifiers modifiers) {
        QKeyEvent offer(QEvent::ShortcutOverride, Qt::Key_L, modifiers, "l");
        // New events start out accepted, so without this the table would seem to take each key. An
        // accepted ShortcutOverride reaches the widget as a key press instead of setting off a
        // shortcut.
        offer.ignore();
        QApplication::sendEvent(&table(), &offer);
        return offer.isAccepted();
    };
    addSteps(Patches);
    clickRow(0);
    EXPECT_TRUE(takes({}));
    clickRow(1, {}, GroupsTable::Name);
    EXPECT_TRUE(takes({}));
    EXPECT_FALSE(takes(Qt::ControlModifier));
}

TEST_F(WindowTest, CellsAreEditedInPlace)
{
    addSteps(Patches, 2);
    slider().setValue(0);
    // Rows run from the last name to the first, so row 2 is group "0", at index 0 of its step.
    clickRow(2, {}, GroupsTable::Inverted);
    EXPECT_EQ(cell(2, GroupsTable::Inverted).data(Qt::CheckStateRole), Qt::Checked);
    answerColor(Qt::gray, [] { doubleClick(table(), cell(2, GroupsTable::Color)); });
    clickRow(2, {}, GroupsTable::Name);
    // "Contact A" sorts behind the digits, so the group moves to row 0 and to index 2 of its step.
    // Selection and border have to go with it.
    editCurrent(table(), "Contact A");
    EXPECT_SOON(column(), ElementsAre("Contact A", "2", "1"));

    const CollisionGroup& successor = *stepOf(m_A, 1)[2];
    EXPECT_EQ(successor.getName(), "Contact A");
    EXPECT_TRUE(successor.isNormalInverted() && successor.getColor() == Qt::gray);
    EXPECT_TRUE(table().selectionModel()->isRowSelected(0));
    EXPECT_TRUE(stepOf(m_A, 0)[2]->isHighLighted());
    slider().setValue(1);
    EXPECT_FALSE(stepOf(m_A, 0)[2]->isHighLighted());
}

TEST_F(WindowTest, EditsOfTheMenuSurviveSavingAndLoading)
{
    addSteps(Patches, 3);
    slider().setValue(1);
    clickRow(1);
    EXPECT_FALSE(entry("Merge").isEnabled() || entry("Add selected faces").isEnabled());
    clickRow(2, Qt::ControlModifier);
    // Rows 1 and 2 are groups "1" and "0". They become "1", which takes both predecessors, and the
    // successor of "0" in the next step now follows from "1".
    edit("Merge");
    EXPECT_THAT(column(), ElementsAre("2", "1"));
    EXPECT_THAT(namesOf(stepOf(m_A, 1)[0]->getPreCursors()), ElementsAre("0", "1"));
    EXPECT_THAT(namesOf(stepOf(m_A, 2)[0]->getPreCursors()), ElementsAre("1"));

    clickRow(0);
    // Face 0 belongs to group "1" and 102 to none, so the one is moved and the other is new to the
    // step.
    select(m_A, {0, 102});
    edit("Add selected faces");
    EXPECT_EQ(facesAt(1), (Faces{{1, 6, 7}, {0, 100, 102}}));
    select(m_A, {1, 6, 7});
    edit("Delete selected faces");
    EXPECT_THAT(column(GroupsTable::Triangles), ElementsAre("3", "0"));
    select(m_A, {100});
    select(m_B, {0});
    entry("Create new group from faces").trigger();
    EXPECT_THAT(takeConsole(), HasSubstr("You can only select faces from one model"));
    m_B->clearFaceSelection();
    edit("Create new group from faces");
    // The new group comes first, so row 2 is the one that was emptied. Without it three triangles
    // of 0.5 are left: 1.5 qmm.
    clickRow(2);
    edit("Delete");
    EXPECT_EQ(area(), "1.5 qmm");

    ASSERT_TRUE(save("edited.zebproject") && load("edited.zebproject"));
    findPlates();
    EXPECT_EQ(facesAt(1), (Faces{{0, 102}, {100}}));
}

TEST_F(WindowTest, SelectsTheFacesOfGroupsOrThoseInASphere)
{
    addSteps({0, 1, 199});
    table().selectAll();
    m_Scene->setChanged(false);
    UserCommands commands;
    entry("Select faces").trigger();
    EXPECT_EQ(m_A->copySelectedFaces().size(), 3u);
    EXPECT_THAT(commands.take(), testing::UnorderedElementsAre("selectface(A,[0,1],1)", "selectface(A,[199],1)"));
    EXPECT_FALSE(m_Scene->isChanged());
    m_A->clearFaceSelection();

    const ElementHandle sphere = new zeb::scene::SceneSphere;
    m_Scene->addElement(sphere.get());
    // Far from the plates, so answering Yes, which limits the selection to the sphere, selects
    // nothing.
    sphere->translate(1000, 0, 0);
    answerBox(QMessageBox::Yes, [] { entry("Select faces").trigger(); });
    EXPECT_FALSE(m_A->isFaceSelected());
}

TEST_F(WindowTest, ShowingValuesNeverChangesThem)
{
    addSteps(Patches);
    clickRow(0);
    clickRow(2, Qt::ControlModifier);
    // The keys go to the group that was clicked last, "0", though two are selected, and the
    // trailing blank is not stored.
    QTest::keyClicks(&find<QTextEdit>("groupComment"), "worn ");
    QTest::keyClicks(&find<QTextEdit>("stepComment"), "first");
    EXPECT_EQ(stepOf(m_A, 0)[0]->getCollisionComment(), "worn");
    EXPECT_EQ(stepOf(m_A, 0)[2]->getCollisionComment(), "");
    // In doubles 0.29 * 100 is slightly below 29, so a conversion that truncates would turn the
    // slider to 28 at the next refresh.
    find<QSlider>("alpha").setValue(29);
    m_Handler->syncTimeT();
    EXPECT_EQ(find<QSlider>("alpha").value(), 29);

    ASSERT_TRUE(save("shown.zebproject"));
    clear();
    find<QSlider>("alpha").setValue(50);
    ASSERT_TRUE(load("shown.zebproject"));
    EXPECT_SOON(find<QTextEdit>("stepComment").toPlainText(), "first");
    EXPECT_EQ(m_Handler->getComment(0), "first");
    EXPECT_EQ(m_Handler->getCollisionAlpha(), 0.29);
    EXPECT_FALSE(m_Scene->isChanged());
}

TEST_F(WindowTest, RowsAndPredecessorsOutliveNoGroup)
{
    addSteps(Patches, 4);
    ASSERT_TRUE(save("steps.zebproject"));
    QListWidget& predecessors = find<QListWidget>();
    clickRow(0);
    // A double click on a predecessor leads to the step before, here from 3 to 2, and selects the
    // group there.
    emit predecessors.doubleClicked(predecessors.model()->index(0, 0));
    EXPECT_EQ(slider().value(), 2);
    EXPECT_TRUE(stepOf(m_A, 2)[2]->isHighLighted());

    // Each way ends the group of the selected row, and the number tells how many rows are left.
    // Face 100 is one group of three, only A has contacts, and loading brings all three back as
    // new objects.
    const std::vector<std::pair<std::function<void()>, int>> ends{
        {[&] { select(m_A, {100}), run("deletefacesfromtimesteps"); }, 2},
        {[&] { run("deletetimesteps(0,3)"); }, 0},
        {[&] { m_Scene->removeElement(m_A.get()); }, 0},
        {[&] { load("steps.zebproject"); }, 3}};
    for (const auto& [end, rowsLeft] : ends) {
        ASSERT_TRUE(load("steps.zebproject"));
        findPlates();
        slider().setValue(2);
        clickRow(0);
        end();
        // Before the window has caught up.
        if (predecessors.count() > 0)
            emit predecessors.doubleClicked(predecessors.model()->index(0, 0));
        // The row may still stand for a group that has gone, and this input must not reach it.
        clickRow(0, {}, GroupsTable::Inverted);
        QTest::keyClicks(&find<QTextEdit>("groupComment"), "x");
        EXPECT_SOON(column().size(), rowsLeft);
    }
}

TEST_F(WindowTest, TheExportWritesWhatIsListedOrSaysThatItCannot)
{
    detect();
    find<QComboBox>().setCurrentIndex(2);
    const auto exportAs = [this](const QString& name) {
        answer<QFileDialog>([] { entry("Export timestep CSV compliant").trigger(); },
                            [&](QFileDialog& dialog) {
                                find<QLineEdit>("fileNameEdit", &dialog).setText(path(name));
                                // QFileDialog has accept() protected while it is public in
                                // QDialog, hence the cast.
                                static_cast<QDialog&>(dialog).accept();
                            });
    };
    exportAs("data.CSV");
    const std::string text = readFile(path("data.csv")).toStdString();
    EXPECT_THAT(text, HasSubstr("0,B,0,120,60,,First0,Second0"));
    EXPECT_THAT(text, testing::Not(HasSubstr("0,A,")));

    EXPECT_THAT(answerBox(QMessageBox::Ok, [&] { exportAs("missing/data"); }).toStdString(),
                HasSubstr("could not be written"));
}

/// Comes last and leaves the panel open, for the sanitizers to watch the program end.
TEST(ColorPanel, IsOpenedOnceForAModelAndEndsWithTheProgram)
{
    const ModelHandle plate = makePlate("last");
    zeb::scene::_GlobalScene()->addElement(plate.get());
    const QPointer<QDockWidget> dock = openColorPanel(plate);
    ASSERT_TRUE(dock);
    EXPECT_FALSE(find<QSlider>({}, dock).isEnabled());
    // Closing only hides the panel: the pointer stays set, and the second call shows the same dock
    // again.
    dock->close();
    openColorPanel(plate);
    EXPECT_FALSE(dock->isHidden());
}

} // namespace
