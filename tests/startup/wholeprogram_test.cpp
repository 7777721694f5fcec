/*
 * Runs the program with its modules inside the test process, so that windows, menus and the scene
 * can be reached directly. One Program serves the whole suite, and the scene is emptied before
 * each test. Commands go in two ways: run() reports success at once, while
 * Overseer::executeNativeCommand() gives no result here, and waitFor() has to follow before the
 * test looks at what a load or a move has done.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/command/problemcount.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "kernel/main/window/terminalsignals.h"
#include "module_scene/tests/mouse.h"
#include "module_scene/tree/scene.h"
#include "module_scene/view/scenepanel.h"
#include "tests/support/commandaction.h"
#include "tests/support/files.h"
#include "tests/support/plytext.h"
#include "tests/support/userinput.h"

#include <QDir>
#include <QDockWidget>
#include <QPushButton>

#include <csignal>
#include <thread>

using namespace zeb::main;
using zeb::math::Matrix4;

namespace {

/// The program with all its modules, as the launcher starts it.
class WholeProgram : public testing::Test
{
protected:
    // Built here and not as a plain static object, because the path to the modules needs the
    // application to exist. TearDownTestSuite() destroys it before the statics go.
    static void SetUpTestSuite() { s_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules"); }
    static void TearDownTestSuite() { s_Program.reset(); }

    WholeProgram() { zeb::scene::_GlobalScene()->cleanScene(); }

    /// Gives the command string that loads it.
    static QString writeTriangle(const QString& name)
    {
        // The name of the file without its suffix becomes the name of the element: "a" is found
        // later with find("a").
        const QString file = QDir::home().filePath(name + ".ply");
        zeb::test::writeFile(file, zeb::test::makePly({"0 0 0", "9 0 0", "0 9 0"}, {"3 0 1 2"}));
        return QString("loadmodel(%1,0,inplace)").arg(file);
    }

    // True means that the line ran, not that it had no problem: a refused value still gives true.
    static bool run(const QString& text) { return CommandStep().run(text); }
    static void waitFor(const QString& command) { ModuleManager::getCommand(command)->getFuture()->wait(); }
    static auto find(const QString& name) { return zeb::scene::_GlobalScene()->getSceneElement(name); }

private:
    static inline std::optional<Program> s_Program;
};

} // namespace

/// Of two entries with the same keys neither runs, and one stroke hides all that begin with it.
TEST_F(WholeProgram, NoShortcutHidesAnother)
{
    std::vector<const QAction*> actions;
    for (Module* const module : ModuleManager::getModules())
        for (const CommandGUIDescriptor* const entry : module->getGUIDescriptions())
            if (!entry->getQAction()->shortcut().isEmpty())
                actions.push_back(entry->getQAction());
    // Without enough shortcuts the comparison below would pass without testing anything.
    ASSERT_GT(actions.size(), 3u);
    // Each pair is compared in both orders, since matches() finds a beginning in one direction
    // only: Ctrl+K is the start of Ctrl+K, Ctrl+C, but not the other way round.
    for (const QAction* const a : actions)
        for (const QAction* const b : actions)
            EXPECT_TRUE(a == b || a->shortcut().matches(b->shortcut()) == QKeySequence::NoMatch)
                << qPrintable(a->text()) << " and " << qPrintable(b->text());
}

TEST_F(WholeProgram, AsksForUnsavedWorkWhenTheTerminalEndsIt)
{
    // Has to exist before the signals are raised, as their default action would end the test
    // process.
    const TerminalSignals terminal;
    ASSERT_TRUE(run(writeTriangle("a")));
    // The second round shows that a cancelled question is asked again at the next signal.
    for (int i = 0; i < 2; ++i) {
        const QString question = zeb::test::answerBox(QMessageBox::Cancel, [] {
            std::raise(SIGHUP);
            std::raise(SIGTERM);
        });
        EXPECT_TRUE(question.contains("Save")) << qPrintable(question);
    }
}

TEST_F(WholeProgram, AScriptAnswersOnlyForItsOwnProblems)
{
    const ProblemCount problems;
    // Joined at once, so the warning has been given before the count is read, and a 0 means that
    // the other thread was left out.
    std::thread([] { zeb::log::warn("This happens beside the script."); }).join();
    EXPECT_EQ(problems.get(), 0u);
    EXPECT_TRUE(run("setdecimaldelimiter(x)"));
    EXPECT_GT(problems.get(), 0u);
}

TEST_F(WholeProgram, LoadsFilesThatAreAskedForAtOnce)
{
    // The list is complete before the loop begins, so the three files exist when the first load
    // starts. No load waits for the one before it.
    for (const QString& load : {writeTriangle("a"), writeTriangle("b"), writeTriangle("c")})
        Overseer::executeNativeCommand(load);
    waitFor("loadmodel");
    for (const char* name : {"a", "b", "c"})
        EXPECT_TRUE(find(name)) << name;
}

TEST_F(WholeProgram, ReplaysAMacroOfMenuPanelAndMouse)
{
    const QMainWindow* const window = Overseer::getMainWindow();
    const QString macro = QDir::home().filePath("macro");
    ASSERT_TRUE(run("startmacro"));
    Overseer::executeNativeCommand(writeTriangle("tooth"));
    // The model has to be in the scene before the next command can select it.
    waitFor("loadmodel");
    Overseer::executeNativeCommand("selectsceneelements([tooth])");

    Overseer::findDockWidget("Simple Controls")->show();
    auto* const button = window->findChild<QPushButton*>("btnTranslateXp");
    // The button depends on the selection and becomes usable only after a while; a click before
    // that would do nothing.
    EXPECT_SOON(button->isEnabled(), true);
    button->click();
    waitFor("translate");
    const Matrix4 translated = find("tooth")->getTransformMatrix();
    EXPECT_NE(translated, Matrix4::createIdentity());

    auto* const view = window->findChild<zeb::gui::ScenePanel*>();
    ASSERT_TRUE(view);
    zeb::scene::fixtures::drag(*view, Qt::RightButton, {30, 20}, Qt::ShiftModifier);
    QTest::keyRelease(view, Qt::Key_Shift);
    // Moves by nothing, but is carried out after the drag. Once it returns, the matrix read below
    // is the final one.
    ASSERT_TRUE(run("translate(tooth,0,0,0,0)")) << "stands in line behind the move";
    const Matrix4 dragged = find("tooth")->getTransformMatrix();
    EXPECT_NE(dragged, translated);

    QAction* const hide = zeb::test::actionOf("hidesceneelement");
    EXPECT_SOON(hide->isEnabled(), true);
    hide->trigger();
    // Writing to /dev/full fails as on a full disk. The recording must survive that, or the next
    // stopmacro would have nothing to write.
    EXPECT_FALSE(run("stopmacro(/dev/full)")) << "goes on recording";
    ASSERT_TRUE(run(QString("stopmacro(%1)").arg(macro)));

    // The replay starts from an empty scene, so the element found afterwards comes from the macro
    // alone.
    zeb::scene::_GlobalScene()->cleanScene();
    ASSERT_TRUE(run(QString("executescript(%1)").arg(macro)));
    ASSERT_TRUE(find("tooth"));
    EXPECT_FALSE(find("tooth")->isVisible());
    // Compares the 16 entries of the matrix with a tolerance, since the moves went through the
    // text of the macro.
    for (unsigned i = 0; i < 16; ++i)
        EXPECT_NEAR(find("tooth")->getTransformMatrix()[i], dragged[i], 1e-9) << i;
}
