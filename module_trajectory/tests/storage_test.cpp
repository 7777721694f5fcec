/*
 * Checks that calculated trajectories, the contacts belonging to them and the drawn paths survive
 * being stored and read again. Results are put in through the fixture or by running commands,
 * written to a project archive, a savepoint or a text file, then replaced or cleared and fetched
 * back for comparison. Simple and advanced results share one handler, and the mode selected there
 * decides which of them is exported or imported. Other tests feed the handler hand-made or damaged
 * archives, or check which commands question the user first and which are refused without touching
 * anything.
 */
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/running/startbyhand.h"
#include "module_history/commands/createsavepoint.h"
#include "module_history/historyhandler.h"
#include "module_project/projectsettings.h"
#include "module_scene/tree/measuresystem.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/io/entrynames.h"
#include "module_trajectory/io/pathblock.h"
#include "module_trajectory/tests/resultfixture.h"

#include <QRegularExpression>

#include <gmock/gmock.h>

using namespace testing;
using namespace zeb::project::fixtures;
using namespace zeb::trajectory;
using zeb::history::HistoryHandler;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::scene::trajectory::SceneTrianglePath;

namespace {

constexpr auto Simple = TrajectoryHandler::SIMPLE;
constexpr auto Advanced = TrajectoryHandler::ADVANCED;

// Turns the raw bytes of a value into hex, so that two texts are equal only if each bit is. A
// rounding in the last digit or a changed sign of zero shows up, which a comparison with a
// tolerance would pass over.
template <class T>
QByteArray bitsOf(const T& value)
{
    return QByteArray(reinterpret_cast<const char*>(&value), sizeof value).toHex() + ' ';
}

/// All that has to come back.
template <class Step>
std::string describe(const StepResult<Step>& result)
{
    // Works on one snapshot, so that steps, flags, matrices and deltas belong together. A cleared
    // result without element, steps and deltas gives an empty text, and tests compare with "" for
    // that reason. Lambda and position are not part of the text and have to be checked on their
    // own.
    const auto all = result.getSnapshot();
    QByteArray text = all.element ? all.element->getName().toUtf8() : "";
    for (std::size_t t = 0; t < all.steps.size(); ++t) {
        text += '\n' + bitsOf(all.steps[t]) + bitsOf(all.isProperMotion[t]);
        for (const auto& [element, matrix] : all.matrices[t])
            text += element->getName().toUtf8() + bitsOf(matrix);
    }
    for (const auto& [element, delta] : all.deltas)
        text += element->getName().toUtf8() + bitsOf(delta);
    return text.toStdString();
}

// Builds a binary entry: a 32 bit count followed by the bare doubles, both in the default byte
// order of QDataStream. The count is written as given and is not compared with the numbers, so a
// test can announce more records than follow.
QByteArray oldEntry(quint32 count, const std::vector<double>& numbers)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << count;
    for (const double number : numbers)
        stream << number;
    return bytes;
}

// Adds the ways in and out of storage to the result fixture. loadEntries and loadInfos go straight
// to the handler, while tests that call save and load take the route of a whole project.
class Storage : public fixtures::ResultTest
{
protected:
    // Writes an archive that holds just these entries and hands it to the handler alone. The scene
    // stays as the test has set it up, so element names in the entries are looked up among the
    // models already there.
    bool loadEntries(const Entries& entries)
    {
        writeProject(path("entries"), entries);
        zeb::io::ZGZFile file(path("entries"));
        zeb::io::ZTarFile archive(&file);
        archive.open(QIODevice::ReadOnly);
        return m_Handler.load(&archive);
    }
    bool loadInfos(const QByteArray& content)
    {
        return loadEntries({{entries::Infos, "<trajectoryinfos version='0.5'>" + content + "</trajectoryinfos>"}});
    }
    // Compares the unpacked text of the two entries instead of the archive files, as compressed
    // bytes or archive headers may differ for equal content.
    void expectSameEntries(const QString& first, const QString& second)
    {
        for (const char* entry : {entries::Infos, "scenetree.xml"})
            EXPECT_EQ(readEntry(path(second), entry).toStdString(), readEntry(path(first), entry).toStdString());
    }
    // Waits until running detections are done before it takes the savepoint, so that what is kept
    // does not depend on timing. Tests restore it under the name "kept".
    bool createSavepoint()
    {
        m_Contacts.waitForDetections();
        return run(zeb::commands::history::CreateSavepoint::getCommandString("kept", {}));
    }
    // Gives the x of each path point in the order of the children, which is how a test sees a
    // changed order. A ScenePath must be in the scene, as the search result is used without a
    // check.
    std::vector<double> placesOfPoints() const
    {
        std::vector<double> places;
        for (const ElementHandle& point : m_Scene->getFirstSceneElementByType("ScenePath")->getChilds())
            places.push_back(point->getCenter()[0]);
        return places;
    }
    bool import(const QByteArray& content, bool calculates = false)
    {
        writeFile(path("in.txt"), content);
        return run(QString("importpoints(%1,%2)").arg(path("in.txt")).arg(calculates));
    }
    // The file ends with a line break, so the last item of the list is empty and the last point
    // stands at size() - 2.
    QStringList exportLines()
    {
        run(QString("exportpoints(%1)").arg(path("out.txt")));
        return QString(readFile(path("out.txt"))).split('\n');
    }
};

class EitherKind : public Storage, public WithParamInterface<TrajectoryHandler::MODE>
{
};

INSTANTIATE_TEST_SUITE_P(Modes, EitherKind, Values(Simple, Advanced));

TEST_P(EitherKind, ComesBackFromTheProjectToTheBit)
{
    const auto mode = GetParam();
    const char* const drawing = mode == Simple ? "SceneTrajectoryPath" : "SceneTriangleTrajectoryPath";
    deliver(mode, 4);
    run("addscenepathpoint(0,0,5)");
    m_Handler.getResult(mode)->setLambda(0.25);
    m_Handler.getResult(mode)->setPosition(2);
    // Moves the cube away from where step 2 puts it. If loading applied the pose of the current
    // step again, the cube would not be found at x = 9 afterwards.
    find("cube")->setTransformMatrix(Matrix4::createTranslation(9, 0, 5));
    find(drawing)->setVisible(false);
    const std::string before = describe(m_Simple) + describe(m_Advanced);
    ASSERT_TRUE(save("a.zebproject"));
    clear();
    EXPECT_EQ(describe(m_Simple) + describe(m_Advanced), "");
    // Selects the other kind before loading, so the right mode afterwards can only come from the
    // project.
    m_Handler.switchMode(mode == Simple ? Advanced : Simple);

    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_EQ(describe(m_Simple) + describe(m_Advanced), before);
    EXPECT_EQ(m_Handler.getSelectedMode(), mode);
    EXPECT_EQ(m_Handler.getResult(mode)->getLambda(), 0.25);
    EXPECT_EQ(m_Handler.getResult(mode)->getPosition(), 2u);
    EXPECT_EQ(xOf("cube"), 9) << "the scene stays as it was saved";
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 2u);
    EXPECT_TRUE(m_Contacts.haveModelsLeft(2)) << "and step 2 says so";
    EXPECT_FALSE(find(drawing)->isVisible());
    EXPECT_FALSE(m_Scene->isChanged());
    // Saving what was just loaded has to give the same text again. This catches values that change
    // a little with each round, even where the comparisons above do not look.
    ASSERT_TRUE(save("b.zebproject"));
    expectSameEntries("a.zebproject", "b.zebproject");
}

// Uses angles and offsets without an exact binary form, such as 10.1 and 0.3, so that a conversion
// on the way to the file or back would show as a differing digit in the second save.
TEST_F(Storage, ASecondSaveIsTheSameWithATurnedGroupAndAnEmptiedDrawing)
{
    m_Scene->addElement(fixtures::makeCube().makeModel("twin").get());
    for (const char* command :
         {"translate(twin,10.1,0.3,7,1)", "rotate(twin,1,2,3,33,1,0)", "selectsceneelements([sheet,twin])",
          "addtrajectorygroup", "addscenetriangle(0,0,5,3,0,5,0,3,5,cube)"})
        ASSERT_TRUE(run(command)) << command;
    m_Contacts.waitForDetections();
    deliver(Simple, 2);
    deliver(Advanced, 2);
    const Matrix4 turned = Matrix4::createRotation({0, 1, 0, 0}, 0.3);
    // The group is turned after the results have been delivered, so its matrix is no longer the
    // one they were calculated under. The exact comparison after saving makes sure that writing
    // does not leave a changed group behind.
    find("TrajectoryGroup")->setTransformMatrix(turned);
    ASSERT_TRUE(save("a.zebproject"));
    EXPECT_EQ(find("TrajectoryGroup")->getTransformMatrix(), turned) << "saving changes nothing";

    ASSERT_TRUE(load("a.zebproject") && save("b.zebproject"));
    expectSameEntries("a.zebproject", "b.zebproject");
}

TEST_F(Storage, TheElementAndItsLambdaComeBackWithoutPointsToo)
{
    m_Simple.setSceneElement(find("sheet").get());
    m_Simple.setLambda(0.25);
    ASSERT_TRUE(save("a.zebproject"));
    clear();
    ASSERT_TRUE(load("a.zebproject"));
    EXPECT_EQ(m_Simple.getSceneElement(), find("sheet"));
    EXPECT_EQ(m_Simple.getLambda(), 0.25);
}

// Pins the text of the entry. Numbers carry 18 significant digits, so 0.1 becomes
// 0.100000000000000006 and reads back as the same double. Matrices are written by columns: the
// translation (1, 2, 3) stands in column 3, with h = 1. Only line breaks and the indentation after
// them are removed before comparing.
TEST_F(Storage, TheEntryHasItsLayout)
{
    m_Simple.setSceneElement(find("cube").get());
    m_Simple.setPointsAndMatricies({{0.1, 25.4, 1e-20, 1}}, {{{find("cube"), {Matrix4::createTranslation(1, 2, 3)}}}},
                                   {{find("sheet"), {0, 0, 0.5, 1}}}, {true});
    save("a.zebproject");
    EXPECT_EQ(QString(readEntry(path("a.zebproject"), entries::Infos)).remove(QRegularExpression("\n *")).toStdString(),
              R"(<?xml version="1.0" encoding="UTF-8"?><!DOCTYPE zebtrajectory><trajectoryinfos version="0.6">)"
              R"(<mode>0</mode><simpletrajectory><lambda>0.01</lambda><visible>1</visible>)"
              R"(<activeelement>cube</activeelement><timesteps points="1" elementmatrices="1"><timestep t="0">)"
              R"(<point x="0.100000000000000006" y="25.3999999999999986" z="9.99999999999999945e-21"/>)"
              R"(<propermotioninfo haspm="1"/><elementmatrices>)"
              R"(<elementmatrix referencename="cube" origin="1 0 0 0 0 1 0 0 0 0 1 0 0 0 0 1">)"
              R"(<column c="0" x="1" y="0" z="0" h="0"/><column c="1" x="0" y="1" z="0" h="0"/>)"
              R"(<column c="2" x="0" y="0" z="1" h="0"/><column c="3" x="1" y="2" z="3" h="1"/>)"
              R"(</elementmatrix></elementmatrices></timestep></timesteps><deltas count="1">)"
              R"(<delta elementname="sheet" x="0" y="0" z="0.5"/></deltas></simpletrajectory></trajectoryinfos>)");
}

TEST_F(Storage, AbsurdCountsColumnsAndNumbersAreCut)
{
    const QByteArray matrices = "<elementmatrices><elementmatrix name='cube' referencename='sheet'>"
                                "<column c='3' x='4' y='nan' z='inf' h='1'/><column c='4' x='9'/><column c='-1' x='9'/>"
                                "</elementmatrix><elementmatrix name='cube'/><elementmatrix name='gone'/>"
                                "</elementmatrices>";
    // The announced two thousand million steps must not be believed, as reserving room for them
    // would exhaust the memory. Odd content is dropped piece by piece and the load still counts as
    // successful.
    EXPECT_TRUE(loadInfos("<simpletrajectory><timesteps points='2000000000' elementmatrices='2000000000'>"
                          "<timestep t='1'><point x='1' y='1e999' z='x'/>" +
                          matrices + "</timestep><timestep t='-1'>" + matrices +
                          "</timestep></timesteps></simpletrajectory>"));
    // Only t = 1 is given, so step 0 is filled with the origin and t = -1 is left out. The
    // overflowing y and the unreadable z of the point become 0.
    EXPECT_THAT(m_Simple.getPoints(), ElementsAre(Vector4(0, 0, 0, 1), Vector4(1, 0, 0, 1)));
    // Column 3 gives (4, nan, inf), of which 4 remains and the others become 0. Columns 4 and -1
    // do not exist in a matrix and are skipped, and the columns that are not given stay those of
    // the identity. The second, empty entry for the cube does not replace the first.
    EXPECT_THAT(m_Simple.getMatrixMapList()[1],
                ElementsAre(Pair(find("cube"), zeb::scene::Pose{Matrix4::createTranslation(4, 0, 0)})));
    EXPECT_EQ(QString::fromStdString(takeConsole()).count("Element (gone) is not part of the given tree"), 1);
}

TEST_F(Storage, DamageKeepsTheBlocksBeforeItAndProtectsTheProject)
{
    deliver(Simple, 2);
    m_Advanced.setTrianglesAndMatrices({Matrix4::createIdentity()}, {ResultTriangle()}, find("cube"));
    save("a.zebproject");
    const QByteArray whole = readEntry(path("a.zebproject"), entries::Infos);
    // 19 is the length of the closing tag, so this is the first size at which the simple block is
    // complete.
    const int endOfSimple = whole.indexOf("</simpletrajectory>") + 19;
    // Cuts the entry at every 97th byte, starting with an empty one. Each cut has to be reported
    // as a failure, yet a simple block that was complete before the cut keeps its two steps. The
    // loop ends before the closing tag of the advanced block, so that one must stay empty
    // throughout.
    for (int size = 0; size < whole.indexOf("</advancedtrajectory>"); size += 97) {
        EXPECT_FALSE(loadEntries({{entries::Infos, whole.left(size)}})) << size;
        EXPECT_EQ(m_Simple.getNumberOfSteps(), size < endOfSimple ? 0u : 2u) << size;
        EXPECT_EQ(m_Advanced.getNumberOfSteps(), 0u);
    }
    // It would flatten the cube.
    EXPECT_FALSE(loadEntries({{entries::Infos, QByteArray(whole).replace("c=\"0\" x=\"1\"", "c=\"0\" x=\"0\"")}}));
    EXPECT_THAT(takeConsole(), HasSubstr("A matrix has no inverse"));
    clear();
    save("empty.zebproject");
    // Joins an intact scene with a broken trajectory entry. The project opens, but the user has to
    // be told that only a part of it was read.
    writeProject(path("b.zebproject"),
                 {{"scenetree.xml", readEntry(path("empty.zebproject"), "scenetree.xml")}, {entries::Infos, "<a"}});
    load("b.zebproject");
    EXPECT_THAT(takeConsole(), HasSubstr("Only a part of " + path("b.zebproject").toStdString()));
}

// A load that breaks off must not leave the handler deaf to changes of the scene: points set
// afterwards still have to vanish as soon as a model is added.
TEST_F(Storage, AModelDiscardsTheResultsAfterAFailedLoadToo)
{
    writeProject(path("a.zebproject"), {{"scenetree.xml", "<a"}});
    EXPECT_FALSE(load("a.zebproject"));
    m_Simple.setPoints({{1, 2, 3, 1}});
    addModel("new");
    EXPECT_EQ(m_Simple.getNumberOfSteps(), 0u);
}

TEST_F(Storage, OldEntriesAreRead)
{
    // The tags are found at any depth and below any root. Each old point is three doubles; the NaN
    // becomes 0 and the fourth coordinate is set to 1.
    EXPECT_TRUE(loadEntries({{entries::Infos, "<a><b><lambda>0.5</lambda></b><activeelement>cube</activeelement></a>"},
                             {entries::Points, oldEntry(2, {1, 2, 3, 4, NAN, 0.1})}}));
    EXPECT_EQ(m_Simple.getLambda(), 0.5);
    EXPECT_EQ(m_Simple.getSceneElement(), find("cube"));
    EXPECT_THAT(m_Simple.getPoints(), ElementsAre(Vector4(1, 2, 3, 1), Vector4(4, 0, 0.1, 1)));

    std::vector<double> record(28);
    std::iota(record.begin(), record.end(), 0);
    // With plain counting numbers the rows of the matrix would depend on each other and it would
    // have no inverse, which is a reason to refuse it. The two values of 20 on the diagonal make
    // it invertible.
    record[0] = record[5] = 20;
    const QByteArray infos = "<trajectoryinfos version='0.3'><advancedtrajectory><lambda>2</lambda><lambda/>"
                             "<targetelement>cube</targetelement></advancedtrajectory></trajectoryinfos>";
    // A record is 28 doubles: 16 for the matrix and 12 for the triangle, both by columns. Row 1 of
    // column 3 is therefore number 3 * 4 + 1 = 13, and row 2 of the triangle's column 1 is number
    // 16 + 4 + 2 = 22. The empty second lambda does not overwrite the 2.
    EXPECT_TRUE(loadEntries({{entries::Infos, infos}, {entries::Advanced, oldEntry(1, record)}}));
    EXPECT_EQ(m_Handler.getSelectedMode(), Advanced);
    EXPECT_EQ(m_Advanced.getLambda(), 2);
    EXPECT_EQ(m_Advanced.getMatrixMapList()[0].at(find("cube")).transform(1, 3), 13);
    EXPECT_EQ(m_Advanced.getTriangles()[0](2, 1), 22);

    // 40 doubles hold 13 whole points with one number left over, or one whole triangle record with
    // 12 left over. With a count of ~0u the load reports failure but keeps the whole records.
    record.resize(40);
    EXPECT_FALSE(loadEntries({{entries::Infos, infos},
                              {entries::Points, oldEntry(~0u, record)},
                              {entries::Advanced, oldEntry(~0u, record)}}));
    EXPECT_EQ(m_Simple.getNumberOfSteps(), 13u);
    EXPECT_EQ(m_Advanced.getNumberOfSteps(), 1u);

    // Triangle records are of no use without the element they move, so they are refused if no
    // target is named. With a count of 0 nothing needs an element, and the same entry is accepted.
    EXPECT_FALSE(loadEntries({{entries::Infos, "<a/>"}, {entries::Advanced, oldEntry(1, record)}}));
    EXPECT_THAT(takeConsole(), HasSubstr("(element not set)"));
    EXPECT_EQ(m_Advanced.getNumberOfSteps(), 0u);
    EXPECT_TRUE(loadEntries({{entries::Infos, "<a/>"}, {entries::Advanced, oldEntry(0, {})}}));
    EXPECT_FALSE(loadEntries({{entries::Points, oldEntry(0, {})}})) << "nothing is read of it";
    // Layout 0.6 is the one written, so an entry that calls itself newer is refused.
    EXPECT_FALSE(loadEntries({{entries::Infos, "<trajectoryinfos version='0.7'/>"}}));
}

TEST_F(Storage, AnOldTriangleGetsThePoseOfItsModel)
{
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    const auto triangle = SceneTrianglePath::find(*m_Scene)->getTriangles().front();
    QXmlStreamReader reader("<assignedtransform><entry col='3' row='0'>7</entry><entry col='0' row='0'>1</entry>"
                            "<entry col='1' row='1'>1</entry><entry col='2' row='2'>1</entry>"
                            "<entry col='3' row='3'>1</entry></assignedtransform>");
    std::atomic<bool> abort{false};
    // Moves the reader onto the opening tag, where loadFrom takes over.
    reader.readNextStartElement();
    triangle->loadFrom(&reader, nullptr, m_Scene.get(), abort);
    // The archive is empty and the outcome of this load is not checked. What counts is the state
    // after it: the pose is listed under the cube and the assigned transform is gone. The 7 from
    // column 3, row 0 is the x of the translation.
    loadEntries({});
    EXPECT_EQ(triangle->getElementMatrices().at(find("cube")).transform(0, 3), 7);
    EXPECT_FALSE(triangle->getAssignedTransform());
}

TEST_P(EitherKind, TellsWhereTheModelsStoodInTimeStepsOfOlderFiles)
{
    deliver(GetParam(), 3);
    m_Handler.getResult(GetParam())->setPosition(1);
    ASSERT_TRUE(save("new.zebproject"));
    // A project is a gzipped tar archive, so the shell can take the poses out of a new one to get
    // a file as it was without them.
    const QString withoutPoses =
        "gzip -dc new.zebproject | tar --delete -f - collision/poses.bin | gzip > old.zebproject";
    ASSERT_EQ(QProcess::execute("sh", {"-c", "cd " + m_Directory.path() + " && " + withoutPoses}), 0);
    ASSERT_TRUE(load("old.zebproject"));
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 1u);
    // Without stored poses the models count as standing in the step that was in view when saving,
    // here step 1, and as having left any other, such as step 2.
    EXPECT_FALSE(m_Contacts.haveModelsLeft(1));
    EXPECT_TRUE(m_Contacts.haveModelsLeft(2));
}

TEST_P(EitherKind, ComesBackWithItsContactsWhicheverOfTheTwoIsRestored)
{
    deliver(GetParam(), 3);
    ASSERT_TRUE(run("createsavepoint(contacts,[collisions])") && run("createsavepoint(path,[trajectory])"));
    // Each round first puts five steps in place. Bringing back only the contacts or only the
    // trajectory must return both to three steps, since a path and contacts of different length
    // would not fit together.
    for (const char* command : {"restoresavepoint(contacts,[collisions])", "restoresavepoint(path,[trajectory])"}) {
        deliver(GetParam(), 5);
        ASSERT_TRUE(run(command));
        EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 3u);
        EXPECT_EQ(m_Handler.getCurrentResult()->getNumberOfSteps(), 3u);
    }
}

TEST_F(Storage, ASavepointBringsResultsAndContactsBackTogether)
{
    deliver(Simple, 4);
    run("showcollisionviewer");
    m_Simple.setPosition(2);
    const std::string before = describe(m_Simple);
    ASSERT_TRUE(createSavepoint());
    deliver(Advanced, 2);
    m_Advanced.setPosition(1);
    ASSERT_TRUE(run("restoresavepoint(kept)"));
    takeConsole();
    // The text taken before describes the simple result alone, so this also demands that the
    // advanced one, delivered after the savepoint, is empty again.
    EXPECT_EQ(describe(m_Simple) + describe(m_Advanced), before);
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 4u);
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 2u);
    EXPECT_EQ(m_Simple.getPosition(), 2u);
    EXPECT_EQ(m_Handler.getSelectedMode(), Simple);
    EXPECT_EQ(xOf("cube"), 2);

    // Adding a trajectory group and taking it out again makes the savepoints invalid, even though
    // the scene looks the same afterwards.
    const ElementHandle group = new zeb::scene::trajectory::SceneTrajectoryGroup;
    m_Scene->addElement(group.get());
    m_Scene->removeElement(group.get());
    EXPECT_THAT(HistoryHandler::getInstance()->getSavepoints(), IsEmpty());
}

TEST_F(Storage, APersonIsAskedBeforeASavepointTakesThePlaceOfAPath)
{
    deliver(Simple, 3);
    ASSERT_TRUE(createSavepoint());
    deliver(Simple, 5);
    m_Contacts.setComment(4, "Arrived");
    bool mayStart = true;
    const auto start = [&] { mayStart = zeb::main::mayStartByHand("restoresavepoint(kept,[collisions])"); };
    EXPECT_THAT(zeb::test::answerBox(QMessageBox::No, start).toStdString(), HasSubstr("\n5 time steps\nthe path\n"));
    EXPECT_FALSE(mayStart);
    // No answer is prepared here, because positions alone replace neither contacts nor path and no
    // box may open.
    EXPECT_TRUE(zeb::main::mayStartByHand("restoresavepoint(kept,[positions])"));
}

TEST_F(Storage, APersonIsAskedBeforeASavepointDropsWhatWasLaidOutAndCalculatedAfterIt)
{
    run("addscenepathpoint(0.1,0,5)");
    ASSERT_TRUE(createSavepoint());
    ASSERT_TRUE(zeb::main::mayStartByHand("restoresavepoint(kept)"));
    run("addscenepathpoint(2,0,5)");
    run("addscenepathpoint(3,0,5)");
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    deliver(Simple, 5);
    const auto start = [] { zeb::main::mayStartByHand("restoresavepoint(kept)"); };
    // Only what came after the savepoint is listed. Three points are in the scene, but the first
    // was there when it was taken, which leaves two.
    EXPECT_THAT(zeb::test::answerBox(QMessageBox::No, start).toStdString(),
                HasSubstr("\nthe path\n2 path points\none path triangle\n"));
    ASSERT_TRUE(run("restoresavepoint(kept)"));
    // Asked again after the restore, there must be nothing left to lose. The point at 0.1 has no
    // exact binary form, so it would be reported as new if its place were rounded on the way.
    EXPECT_TRUE(zeb::main::mayStartByHand("restoresavepoint(kept)"));
}

TEST_F(Storage, ASavepointBringsADeletedPathBackInItsOrder)
{
    for (const int x : {1, 2, 3})
        run(QString("addscenepathpoint(%1,0,5)").arg(x));
    auto points = find("ScenePath")->getChilds();
    points.reverse();
    find("ScenePath")->reorderChilds(points);
    ASSERT_TRUE(createSavepoint());
    m_Scene->removeElement(find("ScenePath").get());
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    deliver(Simple, 2);

    // Restores the drawn path only. The triangle path, which did not exist at the savepoint, has
    // to go, while the calculated two steps stay because they are not part of this selection.
    ASSERT_TRUE(run("restoresavepoint(kept,[trajectorypath])"));
    EXPECT_THAT(placesOfPoints(), ElementsAre(3, 2, 1));
    EXPECT_EQ(find("ScenePath")->getChilds().front()->getName(), points.front()->getName());
    EXPECT_FALSE(SceneTrianglePath::find(*m_Scene));
    EXPECT_EQ(m_Simple.getNumberOfSteps(), 2u);
}

TEST_F(Storage, ARestoredTrianglePathKeepsItsLimitsAndAModelThatHasGotANewName)
{
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    const auto first = SceneTrianglePath::find(*m_Scene)->getTriangles().front();
    SceneTrianglePath::find(*m_Scene)->setRadiusOne(2.5);
    ASSERT_TRUE(createSavepoint());
    m_Scene->removeElement(SceneTrianglePath::find(*m_Scene).get());
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    ASSERT_TRUE(run("restoresavepoint(kept)"));
    const auto restored = SceneTrianglePath::find(*m_Scene);
    ASSERT_THAT(restored->getTriangles(), SizeIs(1));
    EXPECT_EQ(restored->getParentSceneElement(), find("cube"));
    EXPECT_EQ(restored->getRadiusOne(), 2.5);
    EXPECT_EQ(restored->getTriangles()[0]->getTransformedPoints(), first->getTransformedPoints());
    EXPECT_EQ(restored->getTriangles()[0]->getElementMatrices(), first->getElementMatrices());

    // The savepoint was taken while the model was still called "cube". Restoring must find the
    // same model under its new name and give it the path and its matrices again.
    find("cube")->setName("other");
    run("restoresavepoint(kept,[trajectorypath])");
    const auto renamed = SceneTrianglePath::find(*m_Scene);
    EXPECT_EQ(renamed->getParentSceneElement(), find("other"));
    EXPECT_EQ(renamed->getTriangles()[0]->getElementMatrices(), first->getElementMatrices());

    const QString block = writePathBlock(*m_Scene);
    renamed->setRadiusOne(4);
    // Without its scenetrianglepath tag the block says nothing about the limits. The radius of 4
    // then has to stay as it is, neither reset nor taken back to 2.5.
    restorePathBlock(QString(block).remove(QRegularExpression("<scenetrianglepath[^>]*>")).toUtf8(), *m_Scene, {});
    EXPECT_EQ(SceneTrianglePath::find(*m_Scene)->getRadiusOne(), 4) << "an older savepoint does not hold it";
}

TEST_F(Storage, PointsAreExportedAndImportedInTheUsersLengths)
{
    m_Simple.setSceneElement(find("cube").get());
    m_Simple.setPoints({{1, 2, 3, 1}});
    // With a scale factor of 2, lengths are halved on export and doubled on import: the point (1,
    // 2, 3) is written as 0.5 1 1.5 and comes back unchanged.
    m_Scene->forceScaleFactor(2);
    QStringList lines = exportLines();
    EXPECT_THAT(lines.takeAt(3).toStdString(), AllOf(StartsWith("# created on "), EndsWith(" UTC")));
    EXPECT_EQ(lines.join('|').toStdString(),
              "# Tamsor|# Simple Trajectory Points File|#|#|# Loaded models|#   sheet|#   cube|#|# Selected element|"
              "#   cube|#|# Internal scale factor: 0.500000000000|# All lengths in mm|#|# x  y  z|"
              "0.500000000000 1.000000000000 1.500000000000|");
    import(readFile(path("out.txt")) + "\r\n +1. -.25 1.5e1 4\nat 1 2 3\n(1 2 3)\n1 2 3;\n0.1 0 0.123456789 mm\n"
                                       "1;2;3\n1 2 1e999\n27,05 0 3 9\n0 0 3,5\n,5 0 3\n1'000 2 3\n1 2 1.5D+03");
    // The first point is the exported one, the others come from the added lines. " +1. -.25 1.5e1
    // 4" gives (1, -0.25, 15), doubled to (2, -0.5, 30), and its fourth number is ignored. Words,
    // brackets and a unit around the numbers do no harm.
    EXPECT_THAT(m_Simple.getPoints(),
                ElementsAre(Vector4(1, 2, 3, 1), Vector4(2, -0.5, 30, 1), Vector4(2, 4, 6, 1), Vector4(2, 4, 6, 1),
                            Vector4(2, 4, 6, 1), Vector4(0.2, 0, 2 * 0.123456789, 1)));
    const std::string console = takeConsole();
    for (int line = 24; line <= 30; ++line)
        EXPECT_THAT(console, HasSubstr("Text in line " + std::to_string(line) + " could not"));

    m_Handler.switchMode(Advanced);
    ResultTriangle triangle;
    // Too small for twelve decimals. It has to be written as plain zero, not as "-0.000000000000",
    // which the eight equal zeros below would reveal.
    triangle(0, 0) = -1e-30;
    triangle(2, 2) = 3;
    m_Advanced.setTrianglesAndMatrices({Matrix4()}, {triangle}, find("cube"));
    m_Scene->forceScaleFactor(2);
    lines = exportLines();
    EXPECT_EQ(lines.value(1), "# Advanced Trajectory Points File");
    EXPECT_EQ(lines.value(lines.size() - 2), QString("0.000000000000 ").repeated(8) + "1.500000000000");
}

TEST_F(Storage, ExportedPointsNameTheModelThatHasGoneAlongAndNotTheNextOne)
{
    deliver(Simple, 3);
    m_Simple.setSceneElement(find("sheet").get());
    // The sheet is selected for the next calculation, but the points belong to the cube. Export
    // has to name the cube, also after a savepoint has brought the result back.
    EXPECT_THAT(exportLines().join('|').toStdString(), HasSubstr("# Selected element|#   cube|"));
    run("createsavepoint(kept,[trajectory])");
    run("restoresavepoint(kept)");
    EXPECT_THAT(exportLines().join('|').toStdString(), HasSubstr("# Selected element|#   cube|"));
    EXPECT_EQ(m_Simple.getSceneElement(), find("sheet"));
}

TEST_F(Storage, APersonIsAskedBeforeImportedPointsTakeThePlaceOfAPathThatHasMetNothing)
{
    writeFile(path("in.txt"), "1 2 3");
    const QString command = QString("importpoints(%1/in.txt,0)").arg(m_Directory.path());
    const auto start = [&] { zeb::main::mayStartByHand(command); };
    m_Simple.setPoints({{1, 2, 3, 1}});
    // Points set on their own raise no question. The result delivered next does, as an import
    // would replace it.
    ASSERT_TRUE(zeb::main::mayStartByHand(command));
    deliver(Simple, 3);
    EXPECT_THAT(zeb::test::answerBox(QMessageBox::No, start).toStdString(), HasSubstr("\nthe path."));

    // Nor is he asked about what will be refused.
    ASSERT_TRUE(zeb::main::mayStartByHand("importpoints(missing.txt,0)"));
    m_Handler.switchMode(Advanced);
    ASSERT_TRUE(zeb::main::mayStartByHand(command));
}

TEST_F(Storage, WhatCannotSucceedChangesNothing)
{
    writeFile(path("old.txt"), "1 2 3");
    writeFile(path("letter.txt"), "Dear reader");
    auto* const recorder = zeb::main::Overseer::getCommandProcessor()->getMacroRecorder();
    recorder->start();
    // Runs a command that has to fail and checks that its message appears, that the steps of the
    // current result and of the contacts keep their number, and that old.txt is not overwritten.
    // %1 stands for the test directory.
    const auto expectRefusal = [this](const QString& command, const char* message) {
        const auto steps =
            std::pair(m_Handler.getCurrentResult()->getNumberOfSteps(), m_Contacts.getNumberOfTimeSteps());
        zeb::main::Overseer::executeCommand(QString(command).replace("%1", m_Directory.path()),
                                            zeb::main::Command::Inline, true);
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_EQ(std::pair(m_Handler.getCurrentResult()->getNumberOfSteps(), m_Contacts.getNumberOfTimeSteps()),
                  steps);
        EXPECT_EQ(readFile(path("old.txt")), "1 2 3");
    };
    expectRefusal("exportpoints(%1/old.txt)", "There are not simple trajectory points available for export.");
    deliver(Simple, 3);
    expectRefusal("exportpoints(%1/nowhere/a.txt)", "for writting");
    expectRefusal("exportpoints(%1/a.TXT)", "No valid (zebtrajectorypoints, txt) file extension selected");
    expectRefusal("importpoints(%1/missing.txt,1)", "for reading");
    expectRefusal("importpoints(%1/letter.txt,1)", "No points were imported");
    expectRefusal("importpoints(%1/a.zebtrajectorypoints,0)", "Binary not yet implemented");
    expectRefusal("saveessentials(%1/nowhere/a.csv)", "could not be written");
    deliver(Advanced, 3);
    expectRefusal("importpoints(%1/old.txt,0)", "Import of advanced trajectory points is not supported.");

    deliver(Simple, 3);
    import("# only a comment\n");
    // Unlike the letter, a file with nothing but comments is no error. It is imported as an empty
    // path, which also removes the contacts of the earlier one.
    EXPECT_EQ(m_Simple.getNumberOfSteps() + m_Contacts.getNumberOfTimeSteps(), 0u);
    clear();
    expectRefusal("saveessentials(%1/old.txt)", "no scene elements");
    expectRefusal("starttrajectory(cube,1,[0,0,0,1,0,0])", "more than one model is needed");
    // The recorder has been running since before the first refusal, so none of the refused
    // commands may have found its way into a macro.
    EXPECT_THAT(recorder->getLines(), IsEmpty());
    recorder->stop();
    import("0 0 9", true);
    EXPECT_THAT(takeConsole(), HasSubstr("No scene element selected to use for trajectory"));
}

TEST_F(Storage, ImportedPointsGetTheirContactsAndTheseTheirEssentials)
{
    zeb::project::ProjectSettings::getInstance()->setValue("collisiondistance", 0.4);
    m_Simple.setSceneElement(find("cube").get());
    // Only the middle point brings the cube down near the sheet, so step 1 is the one with
    // contacts in the table below. The view ends on the last step, and one undo has to take the
    // cube back to z = 5.
    ASSERT_TRUE(import("0 0 9\n0 0 1.1\n0 0 7\n", true));
    EXPECT_EQ(m_Contacts.getNumberOfTimeSteps(), 3u);
    EXPECT_FALSE(m_Contacts.isLocked() || m_Scene->isTransformLocked() || m_Scene->isStructureLocked());
    EXPECT_EQ(m_Contacts.getCurrentCollisionTimeT(), 2u);
    EXPECT_EQ(find("cube")->getTransformMatrix()(2, 3), m_Simple.getPoints().back()[2]) << "as in the step in view";
    ASSERT_TRUE(run("undo"));
    EXPECT_EQ(find("cube")->getTransformMatrix()(2, 3), 5);

    const auto essentials = [this](const char* offset) {
        run(QString("saveessentials(%1%2)").arg(path("e.csv"), offset));
        return QString(readFile(path("e.csv"))).split("\r\n");
    };
    const QStringList rows = essentials(",100");
    // Eight parts are the heading, five rows for the cube, one for the sheet and the empty rest
    // after the last line break. The offset of 100 turns step 1 into 101.
    ASSERT_EQ(rows.size(), 8) << "five sides of the cube, and the sheet";
    EXPECT_EQ(rows[0], "Timestep,Model,Triangles,Area,,");
    const auto field = [&rows](int row, int column) { return rows[row].section(',', column, column).toDouble(); };
    EXPECT_THAT(rows[1].toStdString(), StartsWith("101,cube,"));
    EXPECT_EQ(rows[5], "101,cube,128,4,,");
    EXPECT_THAT(rows[6].toStdString(), StartsWith("101,sheet,"));
    const double area = field(6, 3);
    EXPECT_EQ(area, field(6, 2) * 0.125);

    zeb::util::MeasureSystem::getInstance()->setMetric(false);
    zebSettings()->setValue("settings/setdecimaldelimiter", ",");
    // Without the metric system areas are in square inches, and 25.4 * 25.4 = 645.16 square
    // millimetres make one. The decimal comma is also the separator of the columns, so the number
    // has to be quoted.
    EXPECT_THAT(essentials("")[6].toStdString(),
                AllOf(StartsWith("1,sheet,"),
                      HasSubstr('"' + QString::number(area / 645.16).replace('.', ',').toStdString() + '"')));
    // These settings are shared by the whole test program and have to be put back for the tests
    // that follow.
    zebSettings()->remove("settings/setdecimaldelimiter");
    zeb::util::MeasureSystem::getInstance()->setMetric(true);
}

} // namespace
