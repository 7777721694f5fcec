/*
 * Drives the savepoint panel as a user would, with mouse clicks, edits and answered message boxes,
 * and checks the model of its tree, the savepoints in the handler and the text of the commands
 * that it issues. The fixture registers two types, builds a panel and empties the handler again,
 * because that is one instance shared by all tests. Savepoints come either from the panel's button
 * or directly through add(), which lets a test choose the types that a savepoint holds. What is
 * expected with EXPECT_SOON may come true only after the click or command has returned.
 */
#include "module_history/gui/savepointgui.h"
#include "module_history/modulehistory.h"
#include "tests/support/commandaction.h"
#include "tests/support/hostedmodules.h"
#include "tests/support/userinput.h"

namespace zeb::history {
namespace {

using namespace zeb::test;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::main::Overseer;

// Initialised at namespace scope, so that the module is there before the first fixture asks for
// its handler.
const auto* const g_Program = hostModules<ModuleHistory>();

// Also used as the index of a type's check box, so the order has to be that in which the fixture
// registers the types.
enum Column { Positions, Selection, Name };

struct SavepointGUITest : testing::Test
{
    SavepointGUITest()
    {
        // With the question on, pressing btnDelete would wait for an answer. DeletingAsksFirst
        // removes the setting again.
        zebSettings()->setValue("settings/minorsecurityquestions", false);
        addType("positions", "Positions");
        addType("selection", "Selection");
        panel.emplace();
        panel->show();
        tree = panel->findChild<QTreeView*>("tree");
    }
    // The body runs before the members are destroyed, so the panel still exists while its
    // savepoints and types go. "late" is unregistered here even for the tests that never add it.
    ~SavepointGUITest() override
    {
        handler->clearSavepoints();
        for (const char* const type : {"positions", "selection", "late"})
            handler->unregisterType(type);
    }

    void addType(const QString& type, const QString& name)
    {
        // Captures the type by value, since the function is called long after the arguments of
        // addType() are gone.
        const auto collect = [type](Savepoint* savepoint) { savepoint->addData(type, "data"); };
        handler->registerType(type, new HistoryHandler::CollectFunction(collect), name, QIcon());
    }
    // Bypasses the collect functions: only the given types get data, whatever the panel has
    // ticked.
    SavepointPtr add(const QString& name, const QStringList& types = {"positions", "selection"})
    {
        const SavepointPtr savepoint = new Savepoint(name);
        for (const QString& type : types)
            savepoint->addData(type, "data");
        handler->addSavepoint(savepoint);
        return savepoint;
    }
    QModelIndex cell(int row, Column column) const { return tree->model()->index(row, column); }
    QPushButton* button(const char* name) const { return panel->findChild<QPushButton*>(name); }
    void press(const char* name) const { QTest::mouseClick(button(name), Qt::LeftButton); }

    HistoryHandler* handler = HistoryHandler::getInstance();
    // Optional, so that it can be built in the constructor's body, after the types that become its
    // columns.
    std::optional<zeb::gui::history::SavepointGUI> panel;
    QTreeView* tree;
    UserCommands commands;
};

TEST_F(SavepointGUITest, NewSavesTheTickedTypesOrAll)
{
    const auto boxes = panel->findChildren<QCheckBox*>();
    ASSERT_EQ(boxes.size(), 2);
    EXPECT_EQ(boxes[Selection]->text(), "Selection");
    // Both boxes start ticked. This click leaves only Positions, for the first savepoint; the
    // click on Positions then leaves none, which makes the second savepoint hold both types.
    boxes[Selection]->click();
    press("btnSavepoint");
    boxes[Positions]->click();
    press("btnSavepoint");

    ASSERT_EQ(tree->model()->rowCount(), 2);
    EXPECT_FALSE(cell(0, Positions).data(Qt::DecorationRole).isNull());
    EXPECT_TRUE(cell(0, Selection).data(Qt::DecorationRole).isNull());
    EXPECT_THAT(handler->getSavepoints()[1]->getTypes(), ElementsAre("positions", "selection"));
}

TEST_F(SavepointGUITest, GreyedTypesAreNotRestoredUnlessAllAre)
{
    add("A");
    click(*tree, cell(0, Positions));
    EXPECT_EQ(cell(0, Positions).data(Qt::ToolTipRole), "Positions, click to enable");
    press("btnRestore");
    // Now both types are greyed, and the command has no list at all: everything is restored,
    // rather than nothing.
    click(*tree, cell(0, Selection));
    press("btnRestore");
    click(*tree, cell(0, Positions));
    EXPECT_EQ(cell(0, Positions).data(Qt::ToolTipRole), "Positions, click to disable");
    doubleClick(*tree, cell(0, Name));
    // A double click on a type's cell restores as well, and must not leave Positions greyed by its
    // own clicks: the list is still [positions].
    doubleClick(*tree, cell(0, Positions));
    EXPECT_THAT(commands.take(), ElementsAre("restoresavepoint(A,[selection])", "restoresavepoint(A)",
                                             "restoresavepoint(A,[positions])", "restoresavepoint(A,[positions])"));
}

TEST_F(SavepointGUITest, ALateTypeHasNoColumnButIsSavedAndRestored)
{
    addType("late", "Late");
    press("btnSavepoint");
    EXPECT_THAT(handler->getSavepoints().at(0)->getTypes(), ElementsAre("late", "positions", "selection"));

    // The savepoint has no positions, so that cell has no icon. The command lists the types with a
    // column first, then the late one.
    add("A", {"late", "selection"});
    EXPECT_TRUE(cell(1, Positions).data(Qt::DecorationRole).isNull());
    // Drops what was recorded so far, so that only the double click is checked below.
    commands.take();
    doubleClick(*tree, cell(1, Name));
    EXPECT_THAT(commands.take(), ElementsAre("restoresavepoint(A,[selection,late])"));
}

TEST_F(SavepointGUITest, AnyNameCanBeGivenButNone)
{
    add("B");
    const SavepointPtr savepoint = add("B");
    EXPECT_FALSE(button("btnDelete")->isEnabled());
    tree->setCurrentIndex(cell(1, Name));
    // The comma and brackets force quotes in the command, and "%2" would be replaced if the name
    // went through a further QString::arg().
    editCurrent(*tree, "a,b (%2)");
    EXPECT_EQ(savepoint->getName(), "a,b (%2)");
    EXPECT_THAT(commands.take(), ElementsAre("renamesavepoint(B,\"a,b (%2)\",2)"));
    // A blank name is turned down, and the old one stays.
    editCurrent(*tree, " ");
    EXPECT_EQ(cell(1, Name).data(), "a,b (%2)");

    Overseer::executeNativeCommand("renamesavepoint(\"a,b (%2)\",C)");
    EXPECT_EQ(cell(1, Name).data(), "C");
    press("btnDelete");
    EXPECT_SOON(tree->model()->rowCount(), 1);
}

TEST_F(SavepointGUITest, OfEqualNamesTheChosenOneIsMeant)
{
    // The third savepoint shares its name with the first. It is the second "A", hence the 2 in the
    // command, which counts equal names and not rows. "A 2" is taken, so it becomes "A 3", and
    // only then can the restore command name it without doubt.
    const SavepointPtr kept[] = {add("A"), add("A 2")};
    add("A");
    click(*tree, cell(2, Name));
    press("btnRestore");
    EXPECT_THAT(commands.take(),
                ElementsAre("renamesavepoint(A,A 3,2)", "restoresavepoint(A 3,[positions,selection])"));
    press("btnDelete");
    EXPECT_SOON(tree->model()->rowCount(), 2);
    EXPECT_THAT(handler->getSavepoints(), testing::ElementsAreArray(kept));
}

TEST_F(SavepointGUITest, DeletingAsksFirst)
{
    zebSettings()->remove("settings/minorsecurityquestions");
    add("A");
    click(*tree, cell(0, Name));
    EXPECT_EQ(answerBox(QMessageBox::No, [&] { press("btnDelete"); }),
              "Are you sure you want to delete the selected savepoint?");

    // The answer is not meant for a savepoint that has taken the place meanwhile.
    answer<QMessageBox>([&] { press("btnDelete"); },
                        [&](QMessageBox& box) {
                            handler->clearSavepoints();
                            add("A");
                            box.button(QMessageBox::Yes)->click();
                        });
    EXPECT_THAT(commands.take(), IsEmpty());

    click(*tree, cell(0, Name));
    answerBox(QMessageBox::Yes, [&] { press("btnDelete"); });
    EXPECT_THAT(commands.take(), ElementsAre("deletesavepoint(A)"));
    EXPECT_SOON(tree->model()->rowCount(), 0);
}

TEST_F(SavepointGUITest, TheToolBarEntryFollowsTheDock)
{
    // Added before the dock exists, to show that a new panel also lists the savepoints that are
    // already there.
    add("Earlier");
    Overseer::getMainWindow()->show();
    QAction* const entry = actionOf("showsavepoints");
    entry->trigger();
    QDockWidget* const dock = Overseer::findDockWidget("Savepoints");
    ASSERT_TRUE(dock && dock->isVisible());
    EXPECT_EQ(dock->findChild<QTreeView*>("tree")->model()->rowCount(), 1);
    // The command toggles: the first call hides the dock that the entry has opened, the second
    // shows it again.
    Overseer::executeNativeCommand("showsavepoints");
    EXPECT_SOON(entry->isChecked(), false);
    Overseer::executeNativeCommand("showsavepoints");
    EXPECT_SOON(entry->isChecked(), true);
    dock->close();
    EXPECT_SOON(entry->isChecked(), false);
}

} // namespace
} // namespace zeb::history
