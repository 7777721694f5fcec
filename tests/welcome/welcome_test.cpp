// The welcome window among all modules, and at the start of the built program.

#include "kernel/main/program.h"
#include "module_scene/view/scenepanel.h"
#include "tests/support/builtprogram.h"
#include "tests/support/commandaction.h"
#include "tests/support/userinput.h"
#include "welcome/commands/showwelcomegui.h"
#include "welcome/gui/welcomegui.h"
#include "welcome/welcomesettings.h"

#include <QCheckBox>
#include <QFileDialog>
#include <QPushButton>
#include <QScreen>

using namespace zeb::main;
using namespace zeb::commands::welcome;
using namespace zeb::test;
using zeb::gui::welcome::WelcomeGUI;

namespace {

using Start = BuiltProgram;

// All tests of this suite share one running program, so each must cope with what the earlier ones
// left behind.
struct Welcome : testing::Test
{
    // The optional delays the start until the application object exists, which applicationDirPath
    // needs, and lets a test end the program early. A second reset then does nothing.
    static void SetUpTestSuite() { s_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules"); }
    static void TearDownTestSuite() { s_Program.reset(); }

    // An earlier test may have stored true.
    Welcome() { zeb::welcome::IsHidden.write(false); }

    // The window has no parent. The caller either owns it or gets it closed, after which isGone
    // tells whether it was deleted.
    static WelcomeGUI* open(bool isTicked = false)
    {
        auto* const window = new WelcomeGUI;
        window->show();
        window->findChild<QCheckBox*>("chkDonotStart")->setChecked(isTicked);
        return window;
    }

    static QList<QPushButton*> tasksOf(const QWidget* window)
    {
        return window->findChild<QWidget*>("contents")->findChildren<QPushButton*>();
    }

    static bool isGone()
    {
        // Deferred deletions otherwise wait for an event loop, so without this a closed window
        // could still be found.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        return !WelcomeGUI::findWindow();
    }

    static inline std::optional<Program> s_Program;
};

/// Looks for the window's own colour, to the right of its buttons.
bool isWindowOnScreen()
{
    // Takes the whole screen, as the window belongs to another process. On a screen of 1280 x 1024
    // the pixel looked at is (929, 461).
    const QImage screen = QGuiApplication::primaryScreen()->grabWindow(0).toImage();
    return screen.pixelColor(screen.rect().center() + QPoint(290, -50)) == QColor(234, 239, 255);
}

} // namespace

TEST_F(Start, ByItsPathOrThroughALinkShowsTheWindow)
{
    const QString program = QCoreApplication::applicationDirPath() + "/../bin/tamsor";
    ASSERT_TRUE(QFile::link(program, path("link")));
    for (const QString& name : {program, path("link")}) {
        QProcess process;
        process.start(name, QStringList());
        EXPECT_SOON(isWindowOnScreen(), true);
        process.kill();
        finish(process);
        // Without this wait, the second start could be credited with the window of the first.
        EXPECT_SOON(isWindowOnScreen(), false);
    }
}

TEST_F(Welcome, ArgumentsAndTheSettingKeepItAway)
{
    EXPECT_TRUE(isGone()) << "a test has an argument";
    // The first entry is the program's own name, whatever it is. Only a further one keeps the
    // window away.
    EXPECT_TRUE(ShowWelcomeGUI::isWanted({"any name"}));
    EXPECT_FALSE(ShowWelcomeGUI::isWanted({"tamsor", "scan.ply"}));
    // Despite the command's name, 1 keeps the window away and 0 allows it again.
    Overseer::executeNativeCommand("setenablewelcomegui(1)");
    EXPECT_FALSE(ShowWelcomeGUI::isWanted({"tamsor"}));
    Overseer::executeNativeCommand("setenablewelcomegui(0)");
    EXPECT_TRUE(ShowWelcomeGUI::isWanted({"tamsor"}));
}

TEST_F(Welcome, OffersTheFiveTasksInOrder)
{
    const std::unique_ptr<WelcomeGUI> window(open());
    QStringList texts;
    for (const QPushButton* const button : tasksOf(window.get()))
        texts << button->text();
    // Other tests pick the buttons by their place in this order: 0 to 3, and the last for Exit.
    EXPECT_THAT(texts, testing::ElementsAre("Load project", "Load model", "Run script …", "New scene window", "Exit"));
}

TEST_F(Welcome, AButtonDoesItsWorkAndClosesTheWindow)
{
    for (const int task : {0, 1, 2}) {
        // These three open a file dialog. Cancelling it must still close the welcome window.
        answer<QFileDialog>([&] { tasksOf(open())[task]->click(); }, [](QDialog& dialog) { dialog.reject(); });
        EXPECT_TRUE(isGone());
    }
    const auto countViews = [] { return Overseer::getMainWindow()->findChildren<zeb::gui::ScenePanel*>().size(); };
    // Counted beforehand, since the shared program may already have scene panels.
    const int views = countViews();
    tasksOf(open())[3]->click();
    EXPECT_EQ(countViews(), views + 1);
    EXPECT_TRUE(isGone());
}

TEST_F(Welcome, TheBoxIsStoredHoweverTheWindowGoes)
{
    const std::function<void(QWidget*)> ways[] = {
        &QWidget::close, [](QWidget* window) { window->findChild<QPushButton*>("btnClose")->click(); },
        [](QWidget* window) { tasksOf(window).last()->click(); }};
    const AbstractParameter* const onPage =
        ModuleManager::getCommand("setenablewelcomegui")->getParameterSets().front().getParameterList().front();
    for (const auto& close : ways) {
        // True comes first because the stored value is false at the start and after each way.
        // Beginning with false would pass even if nothing were stored.
        for (const bool isTicked : {true, false}) {
            close(open(isTicked));
            EXPECT_TRUE(isGone());
            EXPECT_EQ(zebSettings()->value("settings/donotshowwelcome"), isTicked);
            EXPECT_EQ(onPage->getDefaultParameterForDefaultGUI(), isTicked ? "1" : "0");
        }
    }
    EXPECT_FALSE(Overseer::getMainWindow()->isVisible()) << "after Exit";

    // Here the window is left open while the program ends. The shared program is gone afterwards,
    // so this has to stay the last test of the suite.
    open(true);
    s_Program.reset();
    EXPECT_TRUE(zeb::welcome::IsHidden.read()) << "open at the end of the program";
}
