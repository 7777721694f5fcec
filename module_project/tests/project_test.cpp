/*
 * Exercises saving a project to an archive and loading it back, down to the events, messages and
 * files each step leaves behind. Most tests build a scene through helpers of ProjectTest, save it,
 * and compare either the archive's entries or the scene after loading. Failures are forced from
 * inside: an element whose saving runs a callback of the test, a limit on file sizes, a change of
 * user, or a listener that acts while PROJECT_SAVING or PROJECT_LOADING is fired. Damaged input is
 * written by hand as small archives. The callback and type name of the element are static, so a
 * test has to set them before it saves.
 */
#include "kernel/events/globalevents.h"
#include "kernel/io/ztarfile.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/running/eventanswer.h"
#include "module_project/projectsettings.h"
#include "module_project/tests/fixtures.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/view/viewer.h"

#include <QProcess>

#include <csignal>
#include <thread>

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace testing;
using namespace zeb::events;
using namespace zeb::project::fixtures;
using namespace zeb::scene;
using zeb::main::Event;
using zeb::main::ModuleManager;
using zeb::math::Matrix4;
using zeb::project::ProjectSettings;
using zeb::scene::fixtures::EventRecorder;

namespace {

// Keeps the order and the duplicates of the events, so that a test can compare a whole sequence by
// id alone.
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
    // Read from the static member at each call, so a test can give an element that already exists
    // an unregistered or an empty type name.
    QString getTypeName() const override { return type; }
    void drawGL() override {}
    void initializeGL() override {}
    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile*, const std::atomic<bool>&) override { onSave(*writer); }

    static inline QString type;
    // Must hold a function whenever saveTo is reached, since calling an empty std::function throws
    // std::bad_function_call.
    static inline std::function<void(QXmlStreamWriter&)> onSave;
};

const QString SaboteurType = "Saboteur";

/// No file gets larger while it lives.
class FullDisk
{
public:
    // Lowers the soft limit to 100 bytes, so a write beyond that fails in the whole process. The
    // hard limit stays as it was, because an unprivileged process may raise its soft limit again
    // only up to the hard one.
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &m_Before);
        const rlimit small{100, m_Before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        // By default SIGXFSZ ends the process. Ignored, it lets the write fail with an error that
        // the code under test has to notice.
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

/// Permissions hold while it lives, also when the tests run as root.
class OrdinaryUser
{
public:
    // Root passes permission checks that stop others, so root becomes user 65534 for a while. For
    // anyone else the call sets the id that is already in force.
    OrdinaryUser() { EXPECT_EQ(seteuid(m_User == 0 ? Nobody : m_User), 0); }
    // Going back to root works because seteuid leaves the saved user id untouched.
    ~OrdinaryUser() { EXPECT_EQ(seteuid(m_User), 0); }

private:
    static constexpr uid_t Nobody = 65534;
    // Initialised before the constructor's body runs, so it holds the user from before the switch.
    const uid_t m_User = geteuid();
};

/// Answers an event as modules do, with a command that fails.
void answerInVain(const Event* event)
{
    struct Failing : zeb::main::Command
    {
        using Command::Command;
        // The exception makes the answer fail only when the command is executed, not when it is
        // handed over.
        void execute() override { throw std::runtime_error("Test"); }
    };
    zeb::main::answerEvent(event, new Failing(new zeb::main::CommandDescriptor("Fails", "failing")));
}

// Wraps elements and items into a scene tree that already lists the root as element 0, so callers
// number their own from 1. What is passed as the last argument lands behind the scenetree, still
// inside the project.
QByteArray makeDocument(const QByteArray& elements, const QByteArray& items, const QByteArray& more = "")
{
    // The count is the largest 32-bit int and far above the number of elements that follow.
    // Documents made here are expected to load, so a reader must not reserve memory or wait for
    // elements by it.
    return "<project version='0.2'><sceneelements count='2147483647'><element id='0' type='Coordinatesystem'/>" +
           elements + "</sceneelements><scenetree>" + items + "</scenetree>" + more + "</project>";
}

class Saving : public ProjectTest
{
protected:
    // Lets the factory create the element again for this type name. The case "Odd" in the test of
    // failing saves relies on the factory knowing no other name for it.
    const SceneElementFactory::Register m_Registration{SaboteurType, []() -> SceneElement* { return new Saboteur; }};
};

using Loading = ProjectTest;

} // namespace

TEST_F(Saving, EverythingComesBackExactly)
{
    SceneVCGModel* const upper = addModel("Upper, (jaw)");
    // One third has no finite binary or decimal form, so the exact comparison after loading fails
    // if the file holds too few digits.
    upper->setTransformMatrix(Matrix4::createTranslation(0.1, 1.0 / 3, -7e-9));
    upper->setOpacity(0.5);
    addModel("Between");
    SceneVCGModel* const lower = addModel("Lower \u00e4", upper);
    lower->setVisible(false);
    // Clearing makes the root visible again, which is checked below. That it is hidden after
    // loading can therefore only come from the file.
    m_Scene->getRootNode()->setVisible(false);
    m_Scene->addSelectedPoint(zeb::math::Vector4(1, 2, 3, 1), upper);
    m_Scene->setMeasuring(0.1 / 3);
    ProjectSettings::getInstance()->setValue("collisiondistance", 0.25);
    zeb::gui::Viewer::getInstance()->createSceneWindow();
    ASSERT_TRUE(save("a.zebproject"));
    EXPECT_FALSE(m_Scene->isChanged());

    clear();
    EXPECT_TRUE(m_Scene->getRootNode()->isVisible());
    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_FALSE(m_Scene->isChanged());

    const auto upperAgain = m_Scene->getSceneElement("Upper, (jaw)");
    const auto lowerAgain = m_Scene->getSceneElement("Lower \u00e4");
    ASSERT_TRUE(upperAgain && lowerAgain);
    EXPECT_EQ(upperAgain->getTransformMatrix()[13], 1.0 / 3);
    EXPECT_EQ(lowerAgain->getParentSceneElement(), upperAgain);
    EXPECT_FALSE(lowerAgain->isVisible());
    EXPECT_FALSE(m_Scene->getRootNode()->isVisible());
    EXPECT_EQ(m_Scene->getMeasuring(), 0.1 / 3);
    ASSERT_EQ(m_Scene->getSelectedPoints().size(), 1u);
    EXPECT_EQ(m_Scene->getSelectedPoints().front()->getElement(), upperAgain.get());
    // The fallback 1 differs from the stored 0.25, so a lost setting can't pass unnoticed.
    EXPECT_EQ(ProjectSettings::getInstance()->getValue("collisiondistance", 1), 0.25);
    EXPECT_EQ(zeb::gui::Viewer::getInstance()->getNumberOfSceneWindows(), 1u);

    // A second save of the loaded scene must give the same tree, character by character. This also
    // covers what has no check of its own above, such as the opacity.
    ASSERT_TRUE(save("b.zebproject"));
    EXPECT_EQ(readEntry(path("b.zebproject"), "scenetree.xml").toStdString(),
              readEntry(path("a.zebproject"), "scenetree.xml").toStdString());
}

TEST_F(Saving, LinesKeepTheirLengthWhenASmallModelComesBeforeALargeOne)
{
    SceneVCGModel* const small = addModel("small");
    auto* const big = new SceneVCGModel(zeb::scene::fixtures::makeTriangle(30, 40), "big");
    m_Scene->addElement(big);
    run("translate(small,30,40,0,1)");
    m_Scene->addSelectedPoint(small->getCenter(), small);
    m_Scene->addSelectedPoint(big->getCenter(), big);
    // Kept aside and selected again after the command, so the file holds the line and both points,
    // whatever the command does to the selection.
    const Scene::PointList points = m_Scene->getSelectedPoints();
    run("addlineofselectedpoints");
    m_Scene->replaceSelectedPoints(points);

    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    // The centres lie 30 and 40 apart along two axes, so the line is the square root of 900 + 1600
    // = 2500, which is 50.
    EXPECT_NEAR(static_cast<LinesSceneElement&>(*m_Scene->getSceneElement("Lines")).getLength(), 50, 1e-10);
    EXPECT_EQ(m_Scene->getSelectedPoints().front()->getPoint(), zeb::math::Vector3(30, 40, 0));
    EXPECT_FALSE(m_Scene->isChanged());
}

TEST_F(Saving, OtherProgramsReadTheFile)
{
    addModel("Model");
    const Listener module(PROJECT_SAVING, [](const Event* event) {
        QBuffer buffer;
        buffer.setData("data");
        // Listeners of PROJECT_SAVING get the open archive as the event's data and may add entries
        // of their own.
        static_cast<zeb::io::ZTarFile*>(event->getData())->addFile(&buffer, "module/data.bin");
    });
    ASSERT_TRUE(save("a.zebproject"));

    QProcess tar;
    tar.start("tar", {"-tzf", path("a.zebproject")});
    tar.waitForFinished();
    QStringList names = QString(tar.readAll()).split('\n', Qt::SkipEmptyParts);
    // Entries are listed in the order of the archive. Taking the mesh off the front makes the next
    // two scenetree.xml and infos.xml; with the settings last, the module's entry has to lie
    // between infos.xml and projectsettings.bin.
    EXPECT_TRUE(names.takeFirst().startsWith("models/"));
    EXPECT_EQ(names.mid(0, 2), QStringList({"scenetree.xml", "infos.xml"}));
    EXPECT_TRUE(names.contains("module/data.bin"));
    EXPECT_EQ(names.last(), "projectsettings.bin");
    // Without settings the entry is eight bytes: the four of the magic number and a count of zero.
    EXPECT_EQ(readEntry(path("a.zebproject"), "projectsettings.bin").toHex(), "affe000100000000");
    const QByteArray tree = readEntry(path("a.zebproject"), "scenetree.xml");
    EXPECT_TRUE(tree.startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<!DOCTYPE zebproject>\n"
                                "<project version=\"0.2\">\n"));
    // The root is the item without a parent, and the model added to it names 0 as its parent.
    EXPECT_TRUE(tree.contains("<item id=\"0\"/>"));
    EXPECT_TRUE(tree.contains("<item id=\"1\" parent=\"0\"/>"));
}

TEST_F(Saving, ChildrenKeepTheirOrderAndModelsTheirMeshes)
{
    SceneVCGModel* const first = addModel("First");
    auto* const second = new SceneVCGModel(zeb::scene::fixtures::makeTriangle(30, 40), "Second");
    m_Scene->addElement(second);
    // The name holds a control character that XML 1.0 doesn't allow and a bracket that needs
    // escaping. The save has to succeed all the same.
    SceneVCGModel* const parent = addModel("Odd \x01 <name>");
    parent->addChild(second, true);
    parent->addChild(first, true);
    // Now two models share a name, so only their meshes tell them apart: one is 3 wide, the other
    // 30. Meshes stored under the bare name would get mixed up.
    second->setName("First");
    ASSERT_TRUE(save("a.zebproject"));
    ASSERT_TRUE(load("a.zebproject"));

    std::vector<double> widths;
    for (const auto& model : m_Scene->getSceneElementsOfType(SceneVCGModel::TypeName))
        widths.push_back(static_cast<SceneVCGModel&>(*model).getMeshModel()->m_Mesh.bbox.max[0]);
    EXPECT_THAT(widths, ElementsAre(3, 30, 3));
}

/// It decides where the next model lands.
TEST_F(Saving, TheOrderOfTheListOfElementsLasts)
{
    const auto listModels = [this] {
        QStringList names;
        for (const auto& model : m_Scene->getSceneElementsOfType(SceneVCGModel::TypeName))
            names << model->getName();
        return names.join(' ').toStdString();
    };
    for (const char* name : {"a", "b", "c"})
        addModel(name);
    ASSERT_TRUE(save("unchanged.zebproject"));
    // As long as the list has its natural order, no place is written at all.
    EXPECT_FALSE(readEntry(path("unchanged.zebproject"), "scenetree.xml").contains("place="));
    // Only c and a are named, so they move to the front in this order and b follows: "c a b".
    ASSERT_TRUE(run("reorderchilds(Coordinatesystem,[c,a])"));
    ASSERT_EQ(listModels(), "c a b");
    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    EXPECT_EQ(listModels(), "c a b");

    QByteArray tree = readEntry(path("a.zebproject"), "scenetree.xml");
    // One place is no longer a number and another has a wrong one. Such a file must still load,
    // and here even in the same order.
    tree.replace("place=\"1\"", "place=\"-\"").replace("place=\"2\"", "place=\"3\"");
    // The new archive contains the tree alone. Under another tag the names of the meshes are
    // passed over; otherwise loading would fail for want of those files.
    tree.replace("filename", "nomesh");
    writeProject(path("damaged.zebproject"), {{"scenetree.xml", tree}});
    ASSERT_TRUE(load("damaged.zebproject"));
    EXPECT_EQ(listModels(), "c a b") << "what has no place comes first";
}

TEST_F(Saving, AFileIsReplacedOnlyByACompleteOne)
{
    ASSERT_TRUE(save("a.zebproject"));
    const QByteArray before = readFile(path("a.zebproject"));
    m_Scene->addElement(new Saboteur);
    // Both live outside the loop because the callbacks create them in the middle of a save, and
    // the test ends them afterwards.
    std::unique_ptr<FullDisk> disk;
    std::unique_ptr<Listener> module;
    const struct
    {
        QString type;
        // Empty in the last two cases: a bad type name has to be refused before saveTo is called,
        // or the call of the empty function would fail with a different message.
        std::function<void(QXmlStreamWriter&)> onSave;
        const char* message;
    } cases[] = {
        {SaboteurType, [](auto&) { ModuleManager::getCommand("saveproject")->abort(); }, ".zebproject aborted"},
        {SaboteurType, [&](auto&) { disk = std::make_unique<FullDisk>(); }, "is the disk full?"},
        {SaboteurType, [](auto&) { throw std::runtime_error("Out of luck"); }, "Out of luck"},
        {SaboteurType, [](auto& writer) { writer.writeEmptyElement("no tag"); }, "could not be written as XML"},
        {SaboteurType, [&](auto&) { module = std::make_unique<Listener>(PROJECT_SAVING, answerInVain); },
         "A module could not save its data"},
        {"Odd", {}, "SceneElement with typename Odd is not registerd! - abort"},
        {"", {}, "Saboteur doesn't specify a typename - abort"},
    };
    for (const auto& [type, onSave, message] : cases) {
        SCOPED_TRACE(message);
        Saboteur::type = type;
        Saboteur::onSave = onSave;
        EventRecorder events{PROJECT_SAVED};
        // Each failure is tried on a file that exists and on one that doesn't. The first must keep
        // its bytes, the second must not appear.
        for (const char* name : {"a.zebproject", "new.zebproject"}) {
            // The result is kept until the size limit and the listener are gone, so that neither
            // affects the checks or the next save.
            const bool isSaved = save(name);
            disk.reset();
            module.reset();
            EXPECT_FALSE(isSaved);
            EXPECT_THAT(takeConsole(), HasSubstr(message));
        }
        // Compared inside EXPECT_TRUE, so a failure doesn't print whole archives.
        EXPECT_TRUE(readFile(path("a.zebproject")) == before);
        // Neither the new file nor a temporary one may be left behind.
        EXPECT_EQ(QDir(m_Directory.path()).entryList(QDir::Files), QStringList("a.zebproject"));
        EXPECT_THAT(events.take(), IsEmpty());
        EXPECT_TRUE(m_Scene->isChanged());
        EXPECT_EQ(zebSettings()->value("lastProject/0"), path("a.zebproject"));
    }
}

TEST_F(Saving, WhatMayNotBeWrittenStays)
{
    const auto setMode = [this](const char* name, mode_t mode) { ASSERT_EQ(chmod(qPrintable(path(name)), mode), 0); };
    QDir(m_Directory.path()).mkdir("closed");
    writeFile(path("closed/a.zebproject"), "old");
    writeFile(path("protected.zebproject"), "old");
    ASSERT_EQ(mkfifo(qPrintable(path("pipe")), 0666), 0);
    // When the tests run as root, the saves run as another user, who must be able to reach and
    // write this directory. Otherwise each save would fail for the wrong reason.
    setMode(".", 0777);
    // The mode given to mkfifo is reduced by the umask, so it is set again explicitly.
    setMode("pipe", 0666);
    setMode("closed/a.zebproject", 0666);
    // Here the file may be written but its directory may not, so no new file can be put beside it.
    // The protected file is the reverse: replacing it by renaming would work, yet its own
    // permissions have to be respected.
    setMode("closed", 0555);
    setMode("protected.zebproject", 0444);
    EventRecorder events{PROJECT_SAVED};
    for (const QString name : {"closed/a.zebproject", "protected.zebproject", "pipe", "closed", "missing/a"}) {
        const OrdinaryUser user;
        EXPECT_FALSE(save(name));
        EXPECT_THAT(takeConsole(), HasSubstr("Couldn't open file '" + path(name).toStdString() + "' for writing"));
    }
    // Without write permission on the directory, an ordinary user couldn't delete the file in it
    // when the test cleans up.
    setMode("closed", 0755);
    EXPECT_EQ(readFile(path("closed/a.zebproject")), "old");
    EXPECT_EQ(readFile(path("protected.zebproject")), "old");
    // A save that renames a finished file over its target would have turned the pipe into a
    // regular file.
    EXPECT_FALSE(QFileInfo(path("pipe")).isFile());
    EXPECT_THAT(events.take(), IsEmpty());
    EXPECT_FALSE(canSave());
}

// While an element is being saved, another thread asks for the scene to be cleared or replaced.
// That command has to wait until the save is over, and then still run.
TEST_F(Saving, TheSceneIsNotReplacedUnderASave)
{
    ASSERT_TRUE(save("empty"));
    for (const QString& intruder : {QString("clearscene"), "loadproject(" + path("empty") + ")"}) {
        m_Scene->addElement(new Saboteur);
        addModel("Model");
        std::thread other;
        // Atomic because the other thread sets it while this one reads it.
        std::atomic<bool> hasEnded = false;
        Saboteur::type = SaboteurType;
        Saboteur::onSave = [&](auto&) {
            other = std::thread([&] {
                run(intruder);
                hasEnded = true;
            });
            // Room for it to do harm; nothing depends on how far it gets.
            QThread::msleep(300);
            EXPECT_FALSE(hasEnded);
        };
        EXPECT_TRUE(save("a.zebproject"));
        EXPECT_TRUE(waitFor([&] { return hasEnded.load(); }));
        other.join();
        // Both intruders leave a clean scene, the second by loading the empty project. So this
        // shows that the waiting command did its work, and the next round starts from an empty
        // scene.
        EXPECT_TRUE(m_Scene->isClean());
        // The two elements have ids 1 and 2. Finding the second in the file shows that the scene
        // was still whole when it was written.
        EXPECT_TRUE(readEntry(path("a.zebproject"), "scenetree.xml").contains("<item id=\"2\" parent=\"0\"/>"));
    }
}

TEST_F(Saving, WhatChangesMeanwhileIsStillUnsaved)
{
    // The model arrives after the save has begun. Marking the scene as unchanged at the end
    // regardless would hide that it may be missing from the file.
    const Listener late(PROJECT_SAVING, [this](const Event*) { addModel("Late"); });
    ASSERT_TRUE(save("a.zebproject"));
    EXPECT_TRUE(m_Scene->isChanged());
}

TEST_F(Saving, ANameThatChangesMeanwhileIsTheSameInAllEntries)
{
    auto* const model = addModel("Early");
    const Listener late(PROJECT_SAVING, [model](const Event*) { model->setName("Late"); });
    ASSERT_TRUE(save("a.zebproject"));
    EXPECT_THAT(readEntry(path("a.zebproject"), "scenetree.xml").toStdString(), HasSubstr("\"Late\""));
}

TEST_F(Saving, ALateCancelStopsNothing)
{
    // An abort while an element is being written makes the save fail, as tested above. Once
    // PROJECT_SAVING is fired it comes too late, and the file must be complete enough to load.
    const Listener late(PROJECT_SAVING, [](const Event*) { ModuleManager::getCommand("saveproject")->abort(); });
    EXPECT_TRUE(save("a.zebproject"));
    EXPECT_TRUE(load("a.zebproject"));
}

TEST_F(Saving, AReplacedFileKeepsItsLinkAndPermissions)
{
    writeFile(path("a.zebproject"), "old");
    QFile::setPermissions(path("a.zebproject"), QFile::ReadOwner | QFile::WriteOwner);
    QFile::link(path("a.zebproject"), path("link.zebproject"));
    // Saving through the link has to write to its target. Replacing the path as given would leave
    // a regular file where the link was and the old content in the target.
    ASSERT_TRUE(save("link.zebproject"));
    EXPECT_TRUE(QFileInfo(path("link.zebproject")).isSymLink());
    EXPECT_FALSE(readEntry(path("a.zebproject"), "scenetree.xml").isEmpty());
    EXPECT_FALSE(QFile::permissions(path("a.zebproject")) & QFile::ReadOther);
}

TEST_F(Loading, EventsComeInTheirOrder)
{
    addModel("Model");
    ASSERT_TRUE(save("a.zebproject"));
    // Gives the undo history an entry, so that its being empty after loading means something.
    ASSERT_TRUE(run("translate(Model,1,2,3,0)"));
    ASSERT_TRUE(zeb::main::UndoRedoManager::canUndo());
    EventRecorder recorder{PROJECT_NEW, PROJECT_OPENED, PROJECT_LOADING, PROJECT_LOADED, SETTINGS_CHANGED};
    ASSERT_TRUE(load("a.zebproject"));
    const auto events = recorder.take();
    EXPECT_THAT(idsOf(events),
                ElementsAre(PROJECT_NEW, PROJECT_OPENED, PROJECT_LOADING, PROJECT_LOADED, SETTINGS_CHANGED));
    EXPECT_EQ(std::get<2>(events[2]), m_Scene->getRootNode().get());
    EXPECT_FALSE(zeb::main::UndoRedoManager::canUndo());
}

TEST_F(Loading, APlaceWhereNothingCanStandIsLeftOut)
{
    addModel("Model");
    run("translate(Model,1,2,3,0)");
    ASSERT_TRUE(save("a.zebproject"));
    const QByteArray tree = readEntry(path("a.zebproject"), "scenetree.xml");
    for (const char* const tag : {"<transform>", "<origin>"}) {
        QByteArray flat = tree;
        const int place = flat.indexOf("\"1\">1<", flat.indexOf(tag));
        flat.replace(place, 7, "\"1\">0<");
        writeProject(path("flat"), {{"scenetree.xml", flat}});
        takeConsole();
        // The archive holds only the tree and not the mesh it names, so the result of loading
        // isn't checked, just the message.
        load("flat");
        EXPECT_THAT(takeConsole(), HasSubstr("A place of 'Model' is left out"));
    }
}

TEST_F(Loading, WhatDoesNotLoadLeavesNoProject)
{
    addModel("Model");
    ASSERT_TRUE(save("good.zebproject"));
    const QByteArray good = readEntry(path("good.zebproject"), "scenetree.xml");
    const QByteArray packed = readFile(path("good.zebproject"));
    // Half of a packed file: it begins properly and ends in the middle of the data.
    writeFile(path("cut off"), packed.left(packed.size() / 2));
    writeProject(path("without scene"), {{"infos.xml", "<infos/>"}});
    writeProject(path("other root"), {{"scenetree.xml", "<other/>"}});
    writeProject(path("other version"), {{"scenetree.xml", "<project version=\"9\"><sceneelements/></project>"}});
    writeProject(path("damaged"), {{"scenetree.xml", "<project version=\"0.2\"><sceneelements>"}});
    writeProject(path("without mesh"), {{"scenetree.xml", good}});
    writeProject(path("empty"), {{"scenetree.xml", "<project version=\"0.2\"/>"}});

    writeProject(path("absurd mesh"),
                 {{"mesh", QByteArray(100, char(0x7f))},
                  {"scenetree.xml",
                   makeDocument("<element id='1' type='SceneVCGModel'><filename>mesh</filename></element>", "")}});
    QByteArray elements;
    QByteArray items;
    // Builds a chain of 999 models, each inside the one before: item 1 in the root, item 2 in item
    // 1, up to 999 in 998.
    for (int id = 1; id < 1000; ++id) {
        elements += QString("<element id='%1' type='SceneVCGModel'/>").arg(id).toUtf8();
        items += QString("<item id='%1' parent='%2'/>").arg(id).arg(id - 1).toUtf8();
    }
    writeProject(path("endless tree"), {{"scenetree.xml", makeDocument(elements, items)}});

    const std::pair<const char*, const char*> cases[] = {
        {"other root", "Not a valid scenetree.xml file found"},
        {"other version", "scenetree version is not supported!"},
        {"damaged", "scenetree.xml is damaged"},
        {"without mesh", "Could find file models/"},
        {"empty", "contains no scene"},
        {"absurd mesh", "mesh"},
        {"endless tree", "too deep"},
    };
    // These files are found to be bad only after the open project has been given up. Each must end
    // with an empty scene that can't be saved, and with PROJECT_NEW as the last event. Loading the
    // good file first gives every round a project to lose.
    for (const auto& [name, message] : cases) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(load("good.zebproject"));
        takeConsole();
        EventRecorder recorder{PROJECT_NEW, PROJECT_OPENED, PROJECT_LOADED};
        EXPECT_FALSE(load(name));
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_TRUE(m_Scene->isClean());
        EXPECT_FALSE(canSave());
        EXPECT_EQ(idsOf(recorder.take()).back(), PROJECT_NEW);
    }
    EXPECT_TRUE(load("good.zebproject"));
    // These files cost nothing.
    for (const auto& [name, message] : {std::pair("missing", "missing does not exists"),
                                        {"cut off", "is damaged or is cut off"},
                                        {"without scene", "Not a valid project file (scenetree.xml not found!"}}) {
        // These are refused before the open project is touched, so it can still be saved and its
        // model is there at the end.
        takeConsole();
        EXPECT_FALSE(load(name));
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_TRUE(canSave());
    }
    EXPECT_TRUE(m_Scene->getSceneElement("Model"));
}

TEST_F(Loading, WhatLoadsInPartIsNotSavedOver)
{
    const QByteArray models = "<element id='1' type='SceneVCGModel'/><element id='2' type='SceneVCGModel'/>";
    // The unknown element has content that would be lost on saving. "only listed" names the same
    // unknown type without content, so nothing is lost and it may be saved over.
    writeProject(path("unknown"), {{"scenetree.xml", makeDocument("<element id='1' type='New'><a/></element>", "")}});
    writeProject(path("cycle"),
                 {{"scenetree.xml", makeDocument(models, "<item id='1' parent='2'/><item id='2' parent='1'/>")}});
    writeProject(path("settings"), {{"scenetree.xml", makeDocument("", "")}, {"projectsettings.bin", "damaged"}});
    writeProject(path("only listed"), {{"scenetree.xml", makeDocument("<element id='1' type='New'/>", "")}});
    constexpr int MiB = 1024 * 1024;
    writeProject(path("damaged"), {{"scenetree.xml", makeDocument("", "")}, {"data", QByteArray(3 * MiB, 'x')}});
    QByteArray bytes = readFile(path("damaged"));
    // Inverting all bits of one byte guarantees that it changes, whatever its value was.
    bytes[bytes.size() / 2] = char(~bytes[bytes.size() / 2]);
    writeFile(path("damaged"), bytes);
    const Listener reading(PROJECT_LOADING, [](const Event* event) {
        // Reads the entry to its end, as a module would. The pointer owns the device, and archives
        // without this entry give null and are passed over.
        if (const std::unique_ptr<QIODevice> data{static_cast<zeb::io::ZTarFile*>(event->getData())->getFile("data")})
            data->readAll();
    });

    // Loads a file that is only partly understood and checks that it can't be saved over, whether
    // it is named by its full path, through a link or by a relative path.
    const auto expectPart = [this](const char* name) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(load(name));
        EXPECT_THAT(takeConsole(), HasSubstr("Only a part of"));
        const QByteArray before = readFile(path(name));
        ASSERT_TRUE(QFile::link(path(name), path("link")));
        for (const QString& spelling : {path(name), path("link"), QDir().relativeFilePath(path(name))})
            EXPECT_FALSE(run(zeb::commands::project::Save::commandFor(spelling))) << spelling.toStdString();
        EXPECT_TRUE(readFile(path(name)) == before);
        // The next call creates the link again, and QFile::link doesn't overwrite an existing one.
        QFile::remove(path("link"));
    };
    for (const char* name : {"unknown", "cycle", "settings", "damaged"})
        expectPart(name);
    // After saving to another place, that is the project's file, so the damaged one may be
    // overwritten like any other.
    EXPECT_TRUE(save("elsewhere") && save("damaged"));
    EXPECT_TRUE(load("only listed"));
    EXPECT_TRUE(canSave());
    // The same file that just loaded in full counts as partly loaded once a module fails to read
    // its data.
    const Listener module(PROJECT_LOADING, answerInVain);
    expectPart("only listed");
}

TEST_F(Loading, DamagedSettingsAreLeftOut)
{
    // The magic number, a count of one and the name "a", two bytes long. The cases below append a
    // value to it; fromHex skips the blanks.
    const QByteArray oneValue = "affe0001 00000001 00000002 0061 ";
    const std::pair<const char*, QByteArray> cases[] = {
        {"a wrong magic number", "affe0002 00000000"},
        {"four billion values", "affe0001 ffffffff"},
        {"a text of a gigabyte", oneValue + "0000000a 00 40000000"},
        {"a polygon with an absurd count", oneValue + "00000047 00 7fffffff"},
        {"a list with an absurd count", oneValue + "0000000b 00 7fffffff"},
        {"lists in lists", oneValue + QByteArray("00000009 00 00000001 ").repeated(100000) + "00000001 00 01"},
    };
    for (const auto& [what, settings] : cases) {
        ProjectSettings::getInstance()->setValue("a", 1);
        writeProject(path("a"),
                     {{"scenetree.xml", makeDocument("", "")}, {"projectsettings.bin", QByteArray::fromHex(settings)}});
        EXPECT_TRUE(load("a")) << what;
        // The fallback 2 shows that neither the 1 set before loading nor anything from the damaged
        // entry remains.
        EXPECT_EQ(ProjectSettings::getInstance()->getValue("a", 2), 2) << what;
        EXPECT_THAT(takeConsole(), HasSubstr("project settings")) << what;
    }
}

TEST_F(Loading, SettingsOfAllPlainTypesComeBack)
{
    // Covers values that are easily altered on the way: a number beyond 32 bits, a float beside a
    // double, and an invalid value beside an empty text.
    const QVariant value = QVariantMap{
        {"numbers", QVariantList{true, -1, 2u, 0.1, 0.5f, qint64(1) << 40}},
        {"others", QVariantList{QColor(1, 2, 3, 4), QPointF(1, 2), QByteArray("a"), QVariant(), QString(), "text"}},
        {"texts", QStringList{"a", ""}}};
    ProjectSettings::getInstance()->setValue("a", value);
    ASSERT_TRUE(save("a.zebproject"));
    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_EQ(ProjectSettings::getInstance()->getValue("a", 2), value);
}

TEST_F(Loading, OddTreesLoadAsFarAsTheyMakeSense)
{
    const QByteArray root =
        "<element id='0' type='" + m_Scene->getRootNode()->getTypeName().toUtf8() + "' name='root'/>";
    const auto model = [](const char* id, const char* name) {
        return QByteArray("<element id='") + id + "' type='SceneVCGModel' name='" + name +
               "'><deep><deep/></deep></element>";
    };
    // Items are applied in turn. 1 goes into the root and 2 into 1; after that 1 can't go into 2,
    // into itself, nor the root into 2. Item 3 has an unknown type, and 9 was never listed,
    // neither as a child nor as a parent.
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
    // Of two elements with the same id the first one counts, so "B" stays and "Twice" is dropped.
    EXPECT_FALSE(m_Scene->getSceneElement("Twice"));
    EXPECT_THAT(takeConsole(), AllOf(HasSubstr("Duplicate ElementID (2) found!"), HasSubstr("cannot be inside itself"),
                                     HasSubstr("Couldn't create element of type unknown"),
                                     HasSubstr("parent element with id 9 for child 1 not found")));
}

TEST_F(Loading, DeepNestingIsSkipped)
{
    constexpr int Depth = 200000;
    // 200000 levels take 7 bytes each, about 1.4 MB, and stand in three places of the document.
    // Skipping them by recursion would exhaust the stack.
    const QByteArray nested = QByteArray("<a>").repeated(Depth) + QByteArray("</a>").repeated(Depth);
    writeProject(path("deep"), {{"scenetree.xml", makeDocument(nested, nested, nested)}});
    EXPECT_TRUE(load("deep"));
}

TEST_F(ProjectTest, SettingsBelongToTheProject)
{
    ProjectSettings& settings = *ProjectSettings::getInstance();
    // The first round stores a new value and marks the scene as changed. The second stores the
    // same value again, which must not count as a change.
    for (const bool isNew : {true, false}) {
        m_Scene->setChanged(false);
        settings.setValue("a", 1);
        EXPECT_EQ(m_Scene->isChanged(), isNew);
    }
    EXPECT_EQ(settings.getValue("a", 2), 1);
    EXPECT_EQ(settings.getValue("b", 2), 2);
    // A setting without a name isn't kept, so reading it gives the fallback.
    settings.setValue("", 1);
    EXPECT_EQ(settings.getValue("", 2), 2);
    // An invalid value removes the setting.
    settings.setValue("a", QVariant());
    EXPECT_EQ(settings.getValue("a", 2), 2);

    settings.setValue("a", 1);
    for (const auto& [page, value] : {std::pair("Global", 1), std::pair("Settings", 2)}) {
        // The event carries a pointer to the name, so the string has to live until fireEvent
        // returns. Only the page "Settings" clears the project's values: "Global" leaves the 1,
        // "Settings" brings the fallback 2.
        const QString name = page;
        zeb::main::EventManager::fireEvent(zeb::main::Event(RESET_SETTINGS, &name, nullptr));
        EXPECT_EQ(settings.getValue("a", 2), value) << page;
    }
}
