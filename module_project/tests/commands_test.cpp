/*
 * Drives the project commands the way a user does, through menu entries, typed commands and the
 * closing of the main window, and checks what becomes of unsaved work. UserAnswers supplies the
 * replies to the dialogs in the order in which they are expected, so each list of answers also
 * describes a course of questions. Commands started by hand or from the menu may still be running
 * when the call returns, which is why those tests wait for a visible result before they go on. The
 * later tests cover the current project, the recent ones, packing and the change of scale.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/running/startbyhand.h"
#include "kernel/main/window/menuandtoolbarmanager.h"
#include "module_history/historyhandler.h"
#include "module_project/projectlock.h"
#include "module_project/recentprojects.h"
#include "module_project/tests/fixtures.h"
#include "module_project/tests/useranswers.h"
#include "tests/support/userinput.h"

#include <QCloseEvent>

using namespace testing;
using namespace zeb::events;
using namespace zeb::main;
using namespace zeb::project::fixtures;

namespace {

constexpr auto Save = QMessageBox::Save;
constexpr auto Discard = QMessageBox::Discard;
constexpr auto Cancel = QMessageBox::Cancel;

CommandGUIDescriptor* getEntry(const QString& command, const QString& text)
{
    // Compares the text on the GUI, since one command can have several entries.
    for (CommandGUIDescriptor* entry : ModuleManager::getCommand(command)->getCommandGUIDescriptors())
        if (entry->getNameOnGUI() == text)
            return entry;
    return nullptr;
}

/// The menu entry has a function of its own.
void trigger(const QString& command, const QString& text)
{
    CommandGUIDescriptor* const entry = getEntry(command, text);
    entry->getGUIOpenFunction()(entry->getQAction(), entry);
}

/// With a model that nobody has saved.
class UnsavedWork : public ProjectTest
{
protected:
    void SetUp() override
    {
        // The order matters: "Other" has to be on disk and out of the scene before "Model" comes
        // in. Each test then starts with one unsaved model and a second project to load, and the
        // name found in the scene tells which of the two is there.
        ProjectTest::SetUp();
        addModel("Other");
        ASSERT_TRUE(save("other.zebproject"));
        clear();
        addModel("Model");
        ASSERT_TRUE(m_Scene->isChanged());
    }

    bool isThere(const QString& name) const { return bool(m_Scene->getSceneElement(name)); }
    bool loadOther() { return run("loadproject(" + path("other.zebproject") + ")"); }
};

using Projects = ProjectTest;

} // namespace

TEST_F(UnsavedWork, IsReplacedOnlyWhenTheUserSaysSo)
{
    // Three ways to stay: refusing at once, choosing to save but giving no file, and saving into a
    // directory that does not exist. A save that fails must stop the load just as a refusal does.
    for (const auto& answers : std::vector<std::vector<UserAnswers::Answer>>{
             {QMessageBox::No}, {Save, QString()}, {Save, path("missing/file.zebproject")}}) {
        const UserAnswers user(answers);
        EXPECT_FALSE(loadOther());
        EXPECT_TRUE(isThere("Model"));
    }
    // The path has no suffix, yet the file read below is mine.zebproject. That it contains "Model"
    // shows that the old scene was saved before the load replaced it.
    const UserAnswers user({Save, path("mine")});
    EXPECT_TRUE(loadOther());
    EXPECT_TRUE(isThere("Other"));
    EXPECT_TRUE(readEntry(path("mine.zebproject"), "scenetree.xml").contains("\"Model\""));
}

/// A recent project, say, whose file has gone.
TEST_F(UnsavedWork, StaysUntilThereIsAProjectToLoad)
{
    // A value beside the model, to show that a failed load leaves the settings alone too. The
    // check below passes 0 as the default, so a lost value could not pass for the 1.
    zeb::project::ProjectSettings::getInstance()->setValue("key", 1);
    writeFile(path("damaged.zebproject"), "text");
    {
        // One answer for two loads: the missing file and the damaged one together may use up no
        // more than a single question.
        const UserAnswers user({QMessageBox::Yes});
        const zeb::test::UserCommands macro;
        startByHand("loadproject(" + path("missing.zebproject") + ")");
        ASSERT_TRUE(waitFor([] { return takeConsole().find("does not exists") != std::string::npos; }));
        startByHand("loadproject(" + path("damaged.zebproject") + ")");
        ASSERT_TRUE(waitFor([] { return takeConsole().find("was not loaded") != std::string::npos; }));
    }
    EXPECT_TRUE(isThere("Model"));
    EXPECT_EQ(zeb::project::ProjectSettings::getInstance()->getValue("key", 0), 1);

    // What the user has said counts for one load. A macro does without the question.
    const UserAnswers user({QMessageBox::Yes, QMessageBox::No});
    zeb::test::UserCommands macro;
    startByHand("loadproject(" + path("other.zebproject") + ")");
    // "Other" alone is not enough, as it may be in the scene while the load is still at work; the
    // scene must also count as unchanged.
    ASSERT_TRUE(waitFor([this] { return isThere("Other") && !m_Scene->isChanged(); }));
    {
        // Free again once the load has ended.
        const zeb::project::ProjectLock lock;
    }
    // The recorded macro clears the scene before it loads, so when it is played there is no
    // unsaved work left to ask about.
    EXPECT_THAT(macro.take(), ElementsAre("clearscene", "loadproject(" + path("other.zebproject") + ")"));
    // New unsaved work brings the question back, and the second answer, No, keeps the load from
    // happening.
    addModel("Model");
    EXPECT_FALSE(loadOther());
}

TEST_F(UnsavedWork, OutsideTheProjectIsAskedForFirst)
{
    // Without this mark the scene has nothing to ask about, so that only the listener below can
    // hold the user back.
    m_Scene->setChanged(false);
    bool mayGo = false;
    int questions = 0;
    const Listener editor(PROJECT_LEAVING, [&](const Event* event) {
        ++questions;
        *static_cast<bool*>(event->getData()) = mayGo;
        // As when it stores a document.
        m_Scene->setChanged(mayGo);
    });
    const auto quit = [] {
        QCloseEvent event;
        emit Overseer::getInstance()->mainWindowClosed(&event);
        return event.isAccepted();
    };
    // Four roads out of the project: a load by command, quitting, a load by hand and a new project
    // from the menu. Each has to send PROJECT_LEAVING once, which makes four questions, and the
    // listener's false must stop each of them before any dialog, as no answers are prepared.
    EXPECT_FALSE(loadOther());
    EXPECT_FALSE(quit());
    startByHand("loadproject(" + path("other.zebproject") + ")");
    trigger("clearscene", "New project");
    ASSERT_TRUE(waitFor([&] { return questions == 4; }));
    EXPECT_TRUE(isThere("Model"));

    mayGo = true;
    // The listener now agrees but marks the scene as changed, so the question about the scene
    // follows its own. Discard is for quitting and Yes for the load, and with these two the count
    // goes from 4 to 6.
    const UserAnswers user({Discard, QMessageBox::Yes});
    EXPECT_TRUE(quit());
    startByHand("loadproject(" + path("other.zebproject") + ")");
    ASSERT_TRUE(waitFor([this] { return isThere("Other"); }));
    EXPECT_EQ(questions, 6);
}

TEST_F(UnsavedWork, IsOfferedToBeSavedBeforeANewProject)
{
    // A scene that was cleared too early would ask no further questions.
    for (const auto& answers : std::vector<std::vector<UserAnswers::Answer>>{
             {Cancel}, {Save, QString()}, {Save, path("missing/file")}, {Save, path("mine, (1)")}}) {
        const UserAnswers user(answers);
        // Takes away earlier output, so that a message found below stems from this round.
        takeConsole();
        trigger("clearscene", "New project");
        ASSERT_TRUE(waitFor([&user] { return user.areGiven(); }));
        // The answers are used up before the save has failed, so this round also waits for the
        // message before the next one begins.
        if (answers.back() == UserAnswers::Answer(path("missing/file"))) {
            ASSERT_TRUE(waitFor([] { return takeConsole().find("was not saved") != std::string::npos; }));
        }
    }
    EXPECT_TRUE(waitFor([this] { return m_Scene->isClean(); }));
    EXPECT_TRUE(readEntry(path("mine, (1).zebproject"), "scenetree.xml").contains("\"Model\""));

    // The menu entry and the typed command have to ask the same question. The model is added anew
    // in each round because the one before has cleared the scene.
    const std::function<void()> roads[] = {[] { trigger("clearscene", "New project"); },
                                           [] { startByHand("clearscene"); }};
    for (const auto& begin : roads) {
        addModel("Model");
        const UserAnswers user({Discard});
        begin();
        EXPECT_TRUE(waitFor([this] { return m_Scene->isClean(); }));
    }
}

TEST_F(UnsavedWork, KeepsTheProgramOpenUntilItIsSavedOrGivenUp)
{
    // All cases share one scene, and their order counts. Discard lets the program quit without
    // clearing the mark of changes, so the last case still has something to save; that save is
    // what makes the check after the loop free of questions.
    const struct
    {
        std::vector<UserAnswers::Answer> answers;
        bool mayQuit;
    } cases[] = {{{Cancel}, false},
                 {{Save, QString()}, false},
                 {{Save, path("missing/file")}, false},
                 {{Discard}, true},
                 {{Save, path("mine")}, true}};
    for (const auto& [answers, mayQuit] : cases) {
        const UserAnswers user(answers);
        QCloseEvent event;
        emit Overseer::getInstance()->mainWindowClosed(&event);
        EXPECT_EQ(event.isAccepted(), mayQuit);
    }
    const UserAnswers nothingIsAsked(std::vector<UserAnswers::Answer>{});
    QCloseEvent event;
    emit Overseer::getInstance()->mainWindowClosed(&event);
    EXPECT_TRUE(event.isAccepted());
}

TEST_F(Projects, TheCurrentOneIsSavedWithoutAsking)
{
    EXPECT_FALSE(canSave());
    // The name has a space, a comma and parentheses, so the path must survive being passed as an
    // argument of a command.
    ASSERT_TRUE(save("a b,(c).zebproject"));
    EXPECT_TRUE(canSave());
    addModel("Model");
    const QWidget& window = *zeb::main::Overseer::getMainWindow();
    // A timer compares the title with the state every 500 ms, so the mark appears and goes with a
    // delay.
    EXPECT_SOON(window.isWindowModified(), true);
    EXPECT_TRUE(run("saveproject"));
    EXPECT_SOON(window.isWindowModified(), false);
    EXPECT_TRUE(readEntry(path("a b,(c).zebproject"), "scenetree.xml").contains("\"Model\""));

    clear();
    EXPECT_FALSE(canSave());
    ASSERT_TRUE(load("a b,(c).zebproject"));
    EXPECT_TRUE(canSave());
    // A load that fails must not cost the user the current project.
    EXPECT_FALSE(load("missing"));
    EXPECT_TRUE(canSave());
    clear();

    const UserAnswers user({path("other")});
    EXPECT_TRUE(run("saveproject"));
    EXPECT_TRUE(QFile::exists(path("other.zebproject")));
    EXPECT_FALSE(canSave());
}

TEST_F(Projects, OneThatWasLoadedInPartIsSavedElsewhere)
{
    ASSERT_TRUE(save("good.zebproject"));
    // The scene is good but the settings are not: their first four bytes, "dama", differ from the
    // magic number, so ProjectSettings::loadFrom() returns false. The load as a whole still
    // succeeds, which makes this a partly loaded file.
    writeProject(path("a.zebproject"), {{"scenetree.xml", readEntry(path("good.zebproject"), "scenetree.xml")},
                                        {"projectsettings.bin", "damaged"}});
    ASSERT_TRUE(load("a.zebproject"));
    const QByteArray before = readFile(path("a.zebproject"));
    EXPECT_TRUE(canSave());
    // "a" leads back to the partly loaded file once it has its suffix, so it is turned down and
    // "b" is taken in the end. The second save finds no answers left and has to do without a
    // question.
    const UserAnswers user({path("a"), QMessageBox::Yes, QMessageBox::Ok, path("b")});
    EXPECT_TRUE(run("saveproject"));
    EXPECT_TRUE(run("saveproject")) << "the new file is the current project";
    EXPECT_TRUE(QFile::exists(path("b.zebproject")));
    EXPECT_TRUE(readFile(path("a.zebproject")) == before);
}

TEST_F(Projects, CannotChangeWhileTheStructureIsLocked)
{
    ASSERT_TRUE(save("a.zebproject"));
    const auto areEnabled = [] {
        // Lets pending events run first, so that the entries can catch up with the lock.
        QCoreApplication::processEvents();
        return std::vector<bool>{getEntry("saveproject", "Save project")->getQAction()->isEnabled(),
                                 getEntry("loadproject", "Load project")->getQAction()->isEnabled(),
                                 getEntry("clearscene", "New project")->getQAction()->isEnabled()};
    };
    m_Scene->structureLock();
    EXPECT_THAT(areEnabled(), Each(false));
    m_Scene->structureUnlock();
    EXPECT_THAT(areEnabled(), Each(true));
}

TEST_F(Projects, TheLastEightAreInTheMenu)
{
    QStringList newestFirst;
    // Nine saves for eight places: the list is then 8, 7, 6, 5, 4, 3, 2, 1, 0 by number, newest
    // first.
    for (int i = 0; i < 9; ++i) {
        const QString name = QString("%1 & (more), too.zebproject").arg(i);
        ASSERT_TRUE(save(name));
        newestFirst.prepend(path(name));
    }
    ASSERT_TRUE(load("5 & (more), too.zebproject"));
    // Loading 5 moves it from index 3 to the front, which gives 5, 8, 7, 6, 4, 3, 2, 1, 0. The 0
    // is the ninth and drops out, so 1 is the last that remains.
    newestFirst.move(3, 0);
    newestFirst.removeLast();
    for (int i = 0; i < newestFirst.size(); ++i)
        EXPECT_EQ(zebSettings()->value(QString("lastProject/%1").arg(i)), newestFirst[i]);

    MenuAndToolbarManager::getInstance()->rebuild();
    QList<QAction*> entries;
    for (QAction* menu : Overseer::getMenuBar()->actions())
        if (menu->text() == "Project")
            entries = menu->menu()->actions();
    ASSERT_GT(entries.size(), 8);
    // The recent projects end the menu: a separator and eight entries, nine in all.
    entries = entries.mid(entries.size() - 9);
    EXPECT_TRUE(entries.takeFirst()->isSeparator());
    EXPECT_EQ(entries.last()->shortcut(), QKeySequence("Shift+Ctrl+8"));

    // QAction derives this text by stripping the marks of mnemonics, so the ampersand is only
    // there if it was escaped in the menu.
    EXPECT_THAT(entries.last()->iconText().toStdString(), HasSubstr("1 & (more)"));

    // Here the entry is triggered in spite of the lock, and the command itself has to refuse. Once
    // unlocked, the same entry loads its file, which then moves to the front.
    m_Scene->structureLock();
    entries.last()->trigger();
    m_Scene->structureUnlock();
    EXPECT_THAT(takeConsole(), HasSubstr("while the scene is in use"));
    entries.last()->trigger();
    ModuleManager::getCommand("loadproject")->getFuture()->wait();
    EXPECT_EQ(zebSettings()->value("lastProject/0"), newestFirst.last());
}

TEST_F(Projects, RecentOnesThatAreGoneAreLeftOut)
{
    writeFile(path("a"), "");
    writeFile(path("b"), "");
    // "gone" is skipped, the second a is a duplicate, and the empty value at index 4 ends the
    // list. The directory behind it is readable, so it would show up if reading went on.
    const QStringList stored = {path("a"), path("gone"), path("b"), path("a"), "", m_Directory.path()};
    for (int i = 0; i < stored.size(); ++i)
        zebSettings()->setValue(QString("lastProject/%1").arg(i), stored[i]);
    EXPECT_EQ(zeb::project::RecentProjects().getFiles(), QStringList({path("a"), path("b")}));
}

TEST_F(Projects, ArePackedAsTheUserWants)
{
    addModel("Model");
    const auto getRate = [] { return zebSettings()->value("settings/compressionrate"); };
    run("setcompressionrate(7)");
    EXPECT_EQ(getRate(), 7);
    // Just outside the range on either side; a refused value must leave the 7 in place.
    for (const QString rate : {"10", "-1"}) {
        run("setcompressionrate(" + rate + ")");
        EXPECT_EQ(takeConsole(), "The compression rate can only be between 0 and 9 (inclusive)");
        EXPECT_EQ(getRate(), 7);
    }
    ASSERT_TRUE(save("small"));
    run("setcompressionrate(0)");
    ASSERT_TRUE(save("large"));
    // The same scene at rates 7 and 0, so the difference in size comes from packing alone.
    EXPECT_GT(QFileInfo(path("large")).size(), 2 * QFileInfo(path("small")).size());
    EXPECT_TRUE(load("large"));
}

TEST_F(Projects, OldOnesAreUpgraded)
{
    m_Scene->setScaleMode(zeb::scene::Scene::SCALE_SMALLEST);
    zeb::scene::SceneVCGModel* const small = addModel("Small");
    // The second model makes the expected factor 1/4, and the translation of the small one shows
    // it: 8 becomes 2 and -4 becomes -1.
    auto* const large =
        new zeb::scene::SceneVCGModel(zeb::scene::fixtures::makeTriangle(12, 16), "Four times as large");
    m_Scene->addElement(large);
    small->setTransformMatrix(zeb::math::Matrix4::createTranslation(8, 0, -4));
    ASSERT_TRUE(save("old.zebproject"));
    clear();
    ASSERT_TRUE(load("old.zebproject"));

    // Stands for data kept in the old scale. The upgrade has to drop it and say so.
    auto* const savepoint = new zeb::history::Savepoint("S");
    savepoint->addData("positions", "of the old scale");
    zeb::history::HistoryHandler::getInstance()->addSavepoint(savepoint);

    double factor = 0;
    const Listener module(RESCALE_DATA, [&](const Event* event) { factor = *static_cast<double*>(event->getData()); });
    EXPECT_TRUE(run("upgradescene"));
    EXPECT_DOUBLE_EQ(factor, 0.25);
    EXPECT_THAT(takeConsole(), HasSubstr("one savepoint"));
    EXPECT_THAT(zeb::history::HistoryHandler::getInstance()->getSavepoints(), IsEmpty());
    EXPECT_EQ(m_Scene->getSceneElement("Small")->getTransformMatrix(), zeb::math::Matrix4::createTranslation(2, 0, -1));
    EXPECT_TRUE(m_Scene->isChanged());
    // Zero now means that the listener was not called: a scene already upgraded must not be scaled
    // a second time.
    factor = 0;
    EXPECT_TRUE(run("upgradescene"));
    EXPECT_EQ(factor, 0);

    // An empty scene has no size to derive a factor from. The event still comes, with the neutral
    // factor 1, and the mode changes as well.
    clear();
    m_Scene->setScaleMode(zeb::scene::Scene::SCALE_SMALLEST);
    EXPECT_TRUE(run("upgradescene"));
    EXPECT_EQ(factor, 1) << "without a model";
    EXPECT_EQ(m_Scene->getScaleMode(), zeb::scene::Scene::SCALE_LARGEST);
}
