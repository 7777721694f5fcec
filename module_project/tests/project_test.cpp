#include "kernel/events/globalevents.h"
#include "kernel/io/ztarfile.h"
#include "kernel/main/command.h"
#include "kernel/main/undoredomanager.h"
#include "module_project/projectsettings.h"
#include "module_project/tests/fixtures.h"
#include "module_scene/gui/viewer.h"
#include "module_scene/sceneelementfactory.h"

#include <QProcess>

#include <csignal>

#include <sys/resource.h>

using namespace testing;
using namespace zeb::events;
using namespace zeb::project::fixtures;
using namespace zeb::scene;
using zeb::math::Matrix4;
using zeb::project::ProjectSettings;
using zeb::scene::fixtures::EventRecorder;
using zeb::scene::fixtures::namesOf;

namespace {

std::vector<unsigned long> idsOf(const std::vector<EventRecorder::Entry>& events)
{
    std::vector<unsigned long> ids;
    for (const EventRecorder::Entry& event : events)
        ids.push_back(std::get<0>(event));
    return ids;
}

/// Calls a function of the test when it is saved.
class Saboteur : public SceneElement
{
public:
    using SceneElement::SceneElement;
    Saboteur()
        : SceneElement("Saboteur")
    {
        m_Serializable = true;
    }
    QString getTypeName() const override { return type; }
    void drawGL() override {}
    void initializeGL() override {}
    void saveTo(QXmlStreamWriter*, zeb::io::ZTarFile*, const bool&) override { onSave(); }

    static inline QString type;
    static inline std::function<void()> onSave;
};

const QString SaboteurType = "Saboteur";

/// No file gets larger while it lives.
class FullDisk
{
public:
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &m_Before);
        const rlimit small{100, m_Before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        m_Handler = signal(SIGXFSZ, SIG_IGN);
    }
    ~FullDisk()
    {
        signal(SIGXFSZ, m_Handler);
        setrlimit(RLIMIT_FSIZE, &m_Before);
    }

private:
    rlimit m_Before;
    sighandler_t m_Handler;
};

class Saving : public ProjectTest
{
protected:
    const SceneElementFactory::Register m_Registration{SaboteurType, []() -> SceneElement* { return new Saboteur; }};
};

using Loading = ProjectTest;

} // namespace

TEST_F(Saving, EverythingComesBackExactly)
{
    SceneVCGModel* const upper = addModel("Upper, (jaw)");
    upper->setTransformMatrix(Matrix4::createTranslation(0.1, 1.0 / 3, -7e-9));
    upper->setOpacity(0.5);
    SceneVCGModel* const lower = addModel("Lower \u00e4", upper);
    lower->setVisible(false);
    m_Scene->addSelectedPoint(zeb::math::Vector4(1, 2, 3, 1), upper);
    ProjectSettings::getInstance()->setValue("collisiondistance", 0.25);
    zeb::gui::Viewer::getInstance()->createSceneWindow();
    ASSERT_TRUE(save("a.zebproject"));
    EXPECT_FALSE(m_Scene->isChanged());

    clear();
    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_FALSE(m_Scene->isChanged());

    const auto upperAgain = m_Scene->getSceneElement("Upper, (jaw)");
    const auto lowerAgain = m_Scene->getSceneElement("Lower \u00e4");
    ASSERT_TRUE(upperAgain && lowerAgain);
    EXPECT_EQ(upperAgain->getTransformMatrix()[13], 1.0 / 3);
    EXPECT_EQ(lowerAgain->getParentSceneElement(), upperAgain);
    EXPECT_FALSE(lowerAgain->isVisible());
    ASSERT_EQ(m_Scene->getSelectedPoints().size(), 1u);
    EXPECT_EQ(m_Scene->getSelectedPoints().front()->getElement(), upperAgain.get());
    EXPECT_EQ(ProjectSettings::getInstance()->getValue("collisiondistance", 1), 0.25);
    EXPECT_EQ(zeb::gui::Viewer::getInstance()->getNumberOfSceneWindows(), 1u);

    ASSERT_TRUE(save("b.zebproject"));
    EXPECT_EQ(readEntry(path("b.zebproject"), "scenetree.xml").toStdString(),
              readEntry(path("a.zebproject"), "scenetree.xml").toStdString());
}

TEST_F(Saving, OtherProgramsReadTheFile)
{
    addModel("Model");
    const auto addEntry = [](const zeb::main::Event* event) {
        QBuffer buffer;
        buffer.setData("data");
        static_cast<zeb::io::ZTarFile*>(event->getData())->addFile(&buffer, "module/data.bin");
    };
    zeb::main::EventManager::registerEventFunction(PROJECT_SAVING, new zeb::main::EventManager::Function(addEntry),
                                                   this, nullptr);
    ASSERT_TRUE(save("a.zebproject"));
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);

    QProcess tar;
    tar.start("tar", {"-tzf", path("a.zebproject")});
    tar.waitForFinished();
    QStringList names = QString(tar.readAll()).split('\n', Qt::SkipEmptyParts);
    EXPECT_TRUE(names.takeFirst().startsWith("models/"));
    EXPECT_EQ(names.mid(0, 2), QStringList({"scenetree.xml", "infos.xml"}));
    EXPECT_TRUE(names.contains("module/data.bin"));
    EXPECT_EQ(names.last(), "projectsettings.bin");
    EXPECT_EQ(readEntry(path("a.zebproject"), "projectsettings.bin").toHex(), "affe000100000000");
    const QByteArray tree = readEntry(path("a.zebproject"), "scenetree.xml");
    EXPECT_TRUE(tree.startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<!DOCTYPE zebproject>\n"
                                "<project version=\"0.2\">\n"));
    EXPECT_TRUE(tree.contains("<item id=\"0\"/>"));
    EXPECT_TRUE(tree.contains("<item id=\"1\" parent=\"0\"/>"));
}

TEST_F(Saving, AFileIsReplacedOnlyByACompleteOne)
{
    ASSERT_TRUE(save("a.zebproject"));
    const QByteArray before = readFile(path("a.zebproject"));
    m_Scene->addElement(new Saboteur);
    std::unique_ptr<FullDisk> disk;
    const struct
    {
        const char* name;
        QString type;
        std::function<void()> onSave;
    } cases[] = {
        {"cancelled", SaboteurType, [] { zeb::main::ModuleManager::getCommand("saveproject")->abort(); }},
        {"full disk", SaboteurType, [&disk] { disk = std::make_unique<FullDisk>(); }},
        {"exception", SaboteurType, [] { throw std::runtime_error("Test"); }},
        {"unknown type", "Nobody knows it", [] {}},
        {"no type", "", [] {}},
    };
    for (const auto& failure : cases) {
        Saboteur::type = failure.type;
        Saboteur::onSave = failure.onSave;
        m_Scene->setChanged(true);
        EventRecorder events{PROJECT_SAVED};
        EXPECT_FALSE(save("a.zebproject")) << failure.name;
        disk.reset();
        EXPECT_FALSE(save("new.zebproject")) << failure.name;
        disk.reset();
        EXPECT_TRUE(readFile(path("a.zebproject")) == before) << failure.name;
        EXPECT_EQ(QDir(m_Directory.path()).entryList(QDir::Files), QStringList("a.zebproject")) << failure.name;
        EXPECT_THAT(events.take(), IsEmpty()) << failure.name;
        EXPECT_TRUE(m_Scene->isChanged()) << failure.name;
    }
    EXPECT_FALSE(save("missing/a.zebproject"));
}

TEST_F(Saving, AReplacedFileKeepsItsLinkAndPermissions)
{
    writeFile(path("a.zebproject"), "old");
    QFile::setPermissions(path("a.zebproject"), QFile::ReadOwner | QFile::WriteOwner);
    QFile::link(path("a.zebproject"), path("link.zebproject"));
    ASSERT_TRUE(save("link.zebproject"));
    EXPECT_TRUE(QFileInfo(path("link.zebproject")).isSymLink());
    EXPECT_FALSE(readEntry(path("a.zebproject"), "scenetree.xml").isEmpty());
    EXPECT_FALSE(QFile::permissions(path("a.zebproject")) & QFile::ReadOther);
}

TEST_F(Loading, EventsComeInTheirOrder)
{
    addModel("Model");
    ASSERT_TRUE(save("a.zebproject"));
    EventRecorder recorder{PROJECT_NEW, PROJECT_OPENED, PROJECT_LOADING, PROJECT_LOADED};
    ASSERT_TRUE(load("a.zebproject"));
    const auto events = recorder.take();
    EXPECT_THAT(idsOf(events), ElementsAre(PROJECT_NEW, PROJECT_OPENED, PROJECT_LOADING, PROJECT_LOADED));
    EXPECT_EQ(std::get<2>(events[2]), m_Scene->getRootNode().get());
    EXPECT_FALSE(zeb::main::UndoRedoManager::canUndo());
}

TEST_F(Loading, WhatDoesNotLoadLeavesNoProject)
{
    addModel("Model");
    ASSERT_TRUE(save("good.zebproject"));
    const QByteArray good = readEntry(path("good.zebproject"), "scenetree.xml");
    const QByteArray packed = readFile(path("good.zebproject"));
    writeFile(path("cut off"), packed.left(packed.size() / 2));
    writeProject(path("without scene"), {{"infos.xml", "<infos/>"}});
    writeProject(path("other root"), {{"scenetree.xml", "<other/>"}});
    writeProject(path("other version"), {{"scenetree.xml", "<project version=\"9\"><sceneelements/></project>"}});
    writeProject(path("damaged"), {{"scenetree.xml", "<project version=\"0.2\"><sceneelements>"}});
    writeProject(path("without mesh"), {{"scenetree.xml", good}});
    writeProject(path("empty"), {{"scenetree.xml", "<project version=\"0.2\"/>"}});

    for (const char* name :
         {"missing", "cut off", "without scene", "other root", "other version", "damaged", "without mesh", "empty"}) {
        ASSERT_TRUE(load("good.zebproject"));
        EventRecorder recorder{PROJECT_NEW, PROJECT_OPENED, PROJECT_LOADED};
        EXPECT_FALSE(load(name)) << name;
        EXPECT_TRUE(m_Scene->isClean()) << name;
        EXPECT_EQ(idsOf(recorder.take()).back(), PROJECT_NEW) << name;
    }
    EXPECT_TRUE(load("good.zebproject"));
    EXPECT_TRUE(m_Scene->getSceneElement("Model"));
}

TEST_F(Loading, OddTreesLoadAsFarAsTheyMakeSense)
{
    const QByteArray root =
        "<element id='0' type='" + m_Scene->getRootNode()->getTypeName().toUtf8() + "' name='root'/>";
    const auto model = [](const char* id, const char* name) {
        return QByteArray("<element id='") + id + "' type='SceneVCGModel' name='" + name +
               "'><deep><deep/></deep></element>";
    };
    writeProject(
        path("odd"),
        {{"scenetree.xml", "<project version='0.1'><unknown><project/></unknown><sceneelements count='-2000000000'>" +
                               root + model("1", "A") + model("2", "B") + model("2", "Twice") +
                               "<element id='3' type='unknown' name='C'><a/></element></sceneelements><scenetree>"
                               "<item id='0'/><item id='1' parent='0'/><item id='2' parent='1'/>"
                               "<item id='1' parent='2'/><item id='1' parent='1'/><item id='0' parent='2'/>"
                               "<item id='3' parent='0'/><item id='9' parent='0'/><item id='1' parent='9'/>"
                               "</scenetree></project>"}});
    ASSERT_TRUE(load("odd"));
    EXPECT_EQ(m_Scene->getScaleMode(), Scene::SCALE_SMALLEST);
    ASSERT_TRUE(m_Scene->getSceneElement("B"));
    EXPECT_EQ(m_Scene->getSceneElement("B")->getParentSceneElement(), m_Scene->getSceneElement("A"));
    EXPECT_FALSE(m_Scene->getSceneElement("Twice"));
}

TEST_F(Loading, DeepNestingIsSkipped)
{
    constexpr int Depth = 200000;
    writeProject(path("deep"), {{"scenetree.xml", "<project version='0.2'>" + QByteArray("<a>").repeated(Depth) +
                                                      QByteArray("</a>").repeated(Depth) + "</project>"}});
    EXPECT_FALSE(load("deep"));
}

TEST_F(ProjectTest, SettingsBelongToTheProject)
{
    ProjectSettings& settings = *ProjectSettings::getInstance();
    settings.setValue("a", 1);
    EXPECT_EQ(settings.getValue("a", 2), 1);
    EXPECT_EQ(settings.getValue("b", 2), 2);
    settings.setValue("", 1);
    EXPECT_EQ(settings.getValue("", 2), 2);
    settings.setValue("a", QVariant());
    EXPECT_EQ(settings.getValue("a", 2), 2);

    settings.setValue("a", 1);
    for (const auto& [page, value] : {std::pair("Global", 1), std::pair("Settings", 2)}) {
        const QString name = page;
        zeb::main::EventManager::fireEvent(zeb::main::Event(RESET_SETTINGS, &name, nullptr));
        EXPECT_EQ(settings.getValue("a", 2), value) << page;
    }
}
