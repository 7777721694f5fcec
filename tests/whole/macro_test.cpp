// The way of the guide, from two scans to a saved project, under the hand; and once more from the macro of it.

#include "kernel/main/command/future.h"
#include "kernel/main/program.h"
#include "module_scene/tests/mouse.h"
#include "module_scene/view/scenepanel.h"
#include "tests/support/builtprogram.h"
#include "tests/support/commandaction.h"
#include "tests/support/userinput.h"

#include <QDockWidget>
#include <QFileDialog>
#include <QSlider>
#include <QTableView>
#include <QTreeWidget>

using namespace zeb::main;
using namespace zeb::test;

namespace {

// Works through the guide with mouse, keyboard, menus and dialogs while a macro is recorded, then
// runs that macro and compares the exported tables byte for byte. The small helpers each do one
// action of a user and wait until its effect shows, so the test can string them together without
// pauses. answerWithFile() serves each file dialog, whether it loads or saves. The program under
// the hand must have ended before the macro is repeated, and its tables are moved aside so that
// the second run has to write its own.
class Macro : public BuiltProgram
{
protected:
    Macro()
    {
        // The scans are copied into the folder of the test, where the dialogs look for them by
        // path().
        for (const QString scan : {"groove.ply", "pebble.ply"})
            EXPECT_TRUE(QFile::copy(SOURCES "/examples/" + scan, path(scan)));
        m_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules");
    }

    // The result is dereferenced at once, so the widget must exist. An empty name matches a child
    // of that type whatever it is called.
    template <class Widget>
    static Widget& find(const QString& name = {})
    {
        return *Overseer::getMainWindow()->findChild<Widget*>(name);
    }
    static auto getModel(const QString& name) { return zeb::scene::_GlobalScene()->getSceneElement(name); }
    static void choose(const QString& command, int entry = 0) { actionOf(command, entry)->trigger(); }
    /// And for the contacts of what it has moved: until they are found, moves and new points are greyed.
    static void waitFor(const QString& command)
    {
        // The order matters: the lock says something about this command only after its own work
        // has ended.
        ModuleManager::getCommand(command)->getFuture()->wait();
        EXPECT_SOON(zeb::scene::_GlobalScene()->isTransformLocked(), false);
    }

    void answerWithFile(const std::function<void()>& action, const QString& name)
    {
        answer<QFileDialog>(action, [&](QFileDialog& dialog) {
            // "Load in-place"
            for (QCheckBox* const box : dialog.findChildren<QCheckBox*>())
                box->setChecked(true);
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(path(name));
            // accept() is protected in QFileDialog and public in QDialog. The call is virtual, so
            // the file dialog's own version still runs.
            static_cast<QDialog&>(dialog).accept();
        });
    }

    void load(const QString& scan)
    {
        answerWithFile([] { choose("loadmodel"); }, scan + ".ply");
        // A loaded model is known by the file's name without its ending: groove.ply becomes
        // "groove".
        EXPECT_SOON(bool(getModel(scan)), true);
    }

    static void select(const QString& model)
    {
        auto& tree = *Overseer::findDockWidget("Scene Tree")->findChild<QTreeWidget*>();
        // MatchRecursive alone compares the whole text at any depth. Waiting for exactly one hit
        // also makes sure that first() has something to return.
        EXPECT_SOON(tree.findItems(model, Qt::MatchRecursive).size(), 1);
        // The rectangle is in coordinates of the viewport, so the click must go there and not to
        // the tree itself.
        const QRect row = tree.visualItemRect(tree.findItems(model, Qt::MatchRecursive).first());
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, row.center());
        EXPECT_SOON(getModel(model)->isFocused(), true);
    }

    static void dragChosen(QPoint way)
    {
        auto& view = find<zeb::gui::ScenePanel>();
        zeb::scene::fixtures::drag(view, Qt::MiddleButton, way, Qt::ShiftModifier);
        QTest::keyRelease(&view, Qt::Key_Shift);
        waitFor("transform");
    }

    static void placeChosen(const QStringList& position)
    {
        auto& button = find<QPushButton>("btnAbsTranslate");
        EXPECT_SOON(button.isEnabled(), true);
        // Fills txtPosX, txtPosY and txtPosZ in turn; position needs three entries.
        for (int axis = 0; axis < 3; ++axis)
            type(&find<QLineEdit>(QString("txtPos") + "XYZ"[axis]), position[axis]);
        button.click();
        waitFor("translate");
    }

    static void addPoint()
    {
        choose("addscenepathpoint");
        waitFor("addscenepathpoint");
    }

    void exportContacts(const QString& entry, const QString& file)
    {
        auto& table = find<QTableView>();
        EXPECT_SOON(table.model()->rowCount(), 2);
        answerWithFile([&] { chooseFromMenu(table, table.model()->index(0, 0), entry); }, file);
    }

    // Optional, so that the test can end this program before the macro runs.
    std::optional<Program> m_Program;
};

} // namespace

TEST_F(Macro, OfTheWholeWayGivesTheSameTables)
{
    // Recording starts before the loading, so the macro rebuilds the scene from nothing.
    choose("startmacro");
    load("groove");
    load("pebble");
    select("pebble");
    // What is refused is no part of it.
    Overseer::findDockWidget("Simple Controls")->show();
    const auto loaded = getModel("pebble")->getTransformMatrix();
    placeChosen({"0", "0", "1.8"});
    EXPECT_EQ(getModel("pebble")->getTransformMatrix(), loaded);
    type(Overseer::findDockWidget("Console")->findChild<QLineEdit*>(), "setrealtimecollision(0,50)");

    choose("activatecollision");
    const auto start = getModel("pebble")->getTransformMatrix();
    dragChosen({-10, 0});
    // Kept to compare with after the undo. The check below makes sure that the drag did move
    // something.
    const auto dragged = getModel("pebble")->getTransformMatrix();
    EXPECT_NE(dragged, start);
    addPoint();
    dragChosen({0, 20});
    choose("undo");
    waitFor("undo");
    EXPECT_EQ(getModel("pebble")->getTransformMatrix(), dragged);
    // With the point added after the first drag, the path has four points.
    for (const QStringList& position : {QStringList{"-5", "0", "1.8"}, {"5", "0", "1.8"}, {"7", "0", "2.2"}}) {
        placeChosen(position);
        addPoint();
    }

    choose("setuppath");
    QDockWidget& dock = *Overseer::findDockWidget("Collisionpath");
    dock.findChild<QComboBox*>()->setCurrentText("pebble");
    type(dock.findChild<QLineEdit*>("lambda"), "0.5");
    QPushButton& button = *dock.findChild<QPushButton*>();
    EXPECT_SOON(button.isEnabled(), true);
    button.click();
    waitFor("starttrajectory");

    choose("showcollisionviewer");
    exportContacts("Export all CSV compliant", "all.csv");
    // The slider picks the time step that the next export is about.
    find<QSlider>("step").setValue(20);
    exportContacts("Export timestep CSV compliant", "step.csv");
    choose("showsavepoints");
    find<QPushButton>("btnSavepoint").click();
    choose("createreport");
    // What is cancelled is no part of it.
    answerBox(QMessageBox::Cancel, [] { choose("clearscene"); });
    answerWithFile([] { choose("saveproject", 1); }, "work");
    waitFor("saveproject");

    // Moves the model after the save, so the scene differs from the file when the project is
    // loaded again.
    select("pebble");
    placeChosen({"0", "0", "9"});
    answerBox(QMessageBox::Yes, [&] { answerWithFile([] { choose("loadproject"); }, "work.zebproject"); });
    waitFor("loadproject");
    exportContacts("Export all CSV compliant", "loaded.csv");
    answerWithFile([] { choose("stopmacro"); }, "macro");
    m_Program.reset();

    const QStringList tables = {"all.csv", "step.csv", "loaded.csv"};
    // Without this, a macro that exports nothing would be compared with the tables of the first
    // run and pass.
    for (const QString& table : tables)
        ASSERT_TRUE(QFile::rename(path(table), path("first " + table)));
    ASSERT_EQ(run({"executescript(macro)"}), 0) << m_Output << readFile(path("macro")).toStdString();
    for (const QString& table : tables) {
        // Two tables without contacts would be equal too, so some rows are asked for first.
        EXPECT_GT(readFile(path(table)).count('\n'), 2);
        EXPECT_EQ(readFile(path(table)), readFile(path("first " + table)));
    }
}
