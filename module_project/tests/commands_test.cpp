#include "kernel/main/command.h"
#include "kernel/main/menuandtoolbarmanager.h"
#include "module_project/tests/fixtures.h"
#include "module_project/tests/useranswers.h"

#include <QCloseEvent>
#include <QTest>

using namespace testing;
using namespace zeb::events;
using namespace zeb::main;
using namespace zeb::project::fixtures;
using zeb::scene::fixtures::EventRecorder;

namespace {

constexpr auto Save = QMessageBox::Save;
constexpr auto Discard = QMessageBox::Discard;
constexpr auto Cancel = QMessageBox::Cancel;

CommandGUIDescriptor* getEntry(const QString& command, const QString& text)
{
    for (CommandGUIDescriptor* entry : ModuleManager::getCommand(command)->getCommandGUIDescriptors())
        if (entry->getNameOnGUI() == text)
            return entry;
    return nullptr;
}

bool canSave()
{
    QCoreApplication::processEvents();
    return getEntry("saveproject", "Save project")->getQAction()->isEnabled();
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
    for (const auto& answers : {std::initializer_list<UserAnswers::Answer>{QMessageBox::No},
                                {Save, QString()},
                                {Save, path("missing/file.zebproject")}}) {
        const UserAnswers user(answers);
        EXPECT_FALSE(loadOther());
        EXPECT_TRUE(isThere("Model"));
    }
    const UserAnswers user({Save, path("mine")});
    EXPECT_TRUE(loadOther());
    EXPECT_TRUE(isThere("Other"));
    EXPECT_TRUE(readEntry(path("mine.zebproject"), "scenetree.xml").contains("\"Model\""));
}

TEST_F(UnsavedWork, IsOfferedToBeSavedBeforeANewProject)
{
    {
        const UserAnswers user({Cancel});
        trigger("clearscene", "New project");
        QTest::qWait(300);
        EXPECT_TRUE(isThere("Model"));
    }
    const UserAnswers user({Save, path("mine.zebproject")});
    trigger("clearscene", "New project");
    EXPECT_TRUE(QTest::qWaitFor([this] { return m_Scene->isClean(); }));
    EXPECT_FALSE(readEntry(path("mine.zebproject"), "scenetree.xml").isEmpty());
}

TEST_F(UnsavedWork, KeepsTheProgramOpenUntilItIsSavedOrGivenUp)
{
    const struct
    {
        std::initializer_list<UserAnswers::Answer> answers;
        bool mayQuit;
    } cases[] = {{{Cancel}, false}, {{Save, QString()}, false}, {{Discard}, true}, {{Save, path("mine")}, true}};
    for (const auto& [answers, mayQuit] : cases) {
        const UserAnswers user(answers);
        QCloseEvent event;
        emit Overseer::getInstance()->mainWindowClosed(&event);
        EXPECT_EQ(event.isAccepted(), mayQuit);
    }
    const UserAnswers nothingIsAsked({});
    QCloseEvent event;
    emit Overseer::getInstance()->mainWindowClosed(&event);
    EXPECT_TRUE(event.isAccepted());
}

TEST_F(Projects, TheCurrentOneIsSavedWithoutAsking)
{
    EXPECT_FALSE(canSave());
    ASSERT_TRUE(save("a b,(c).zebproject"));
    EXPECT_TRUE(canSave());
    addModel("Model");
    EXPECT_TRUE(run("saveproject"));
    EXPECT_TRUE(readEntry(path("a b,(c).zebproject"), "scenetree.xml").contains("\"Model\""));

    clear();
    EXPECT_FALSE(canSave());
    ASSERT_TRUE(load("a b,(c).zebproject"));
    EXPECT_TRUE(canSave());
    EXPECT_FALSE(load("missing"));
    EXPECT_FALSE(canSave());

    const UserAnswers user({path("other")});
    EXPECT_TRUE(run("saveproject"));
    EXPECT_TRUE(QFile::exists(path("other.zebproject")));
    EXPECT_FALSE(canSave());
}

TEST_F(Projects, CannotChangeWhileTheStructureIsLocked)
{
    ASSERT_TRUE(save("a.zebproject"));
    const auto areEnabled = [] {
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
    for (int i = 0; i < 9; ++i) {
        const QString name = QString("%1.zebproject").arg(i);
        ASSERT_TRUE(save(name));
        newestFirst.prepend(path(name));
    }
    ASSERT_TRUE(load("5.zebproject"));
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
    entries = entries.mid(entries.size() - 9);
    EXPECT_TRUE(entries.takeFirst()->isSeparator());
    EXPECT_EQ(entries.last()->shortcut(), QKeySequence("Shift+Ctrl+8"));

    m_Scene->setChanged(false);
    EventRecorder loaded{PROJECT_LOADED};
    entries.last()->trigger();
    EXPECT_TRUE(QTest::qWaitFor([&loaded] { return !loaded.take().empty(); }));
    EXPECT_EQ(zebSettings()->value("lastProject/0"), newestFirst.last());
}

TEST_F(Projects, ArePackedAsTheUserWants)
{
    addModel("Model");
    const auto getRate = [] { return zebSettings()->value("settings/compressionrate"); };
    run("setcompressionrate(7)");
    EXPECT_EQ(getRate(), 7);
    run("setcompressionrate(10)");
    run("setcompressionrate(-1)");
    EXPECT_EQ(getRate(), 7);
    ASSERT_TRUE(save("small"));
    run("setcompressionrate(0)");
    ASSERT_TRUE(save("large"));
    EXPECT_GT(QFileInfo(path("large")).size(), 2 * QFileInfo(path("small")).size());
    EXPECT_TRUE(load("large"));
}

TEST_F(Projects, OldOnesAreUpgraded)
{
    m_Scene->setScaleMode(zeb::scene::Scene::SCALE_SMALLEST);
    zeb::scene::SceneVCGModel* const small = addModel("Small");
    auto* const large =
        new zeb::scene::SceneVCGModel(zeb::scene::fixtures::makeTriangle(12, 16), "Four times as large");
    m_Scene->addElement(large);
    small->setTransformMatrix(zeb::math::Matrix4::createTranslation(8, 0, -4));
    ASSERT_TRUE(save("old.zebproject"));
    clear();
    ASSERT_TRUE(load("old.zebproject"));

    double factor = 0;
    EventManager::registerEventFunction(RESCALE_DATA, new EventManager::Function([&factor](const Event* event) {
                                            factor = *static_cast<double*>(event->getData());
                                        }),
                                        this, nullptr);
    EXPECT_TRUE(run("upgradescene"));
    EXPECT_DOUBLE_EQ(factor, 0.25);
    EXPECT_EQ(m_Scene->getSceneElement("Small")->getTransformMatrix(), zeb::math::Matrix4::createTranslation(2, 0, -1));
    EXPECT_TRUE(m_Scene->isChanged());
    factor = 0;
    EXPECT_TRUE(run("upgradescene"));
    EXPECT_EQ(factor, 0);
    EventManager::unregisterAllEventFunctionsOf(this);
}
