/*
 * Runs the commands that move, turn and align models as command lines and checks what comes of
 * them: matrices, events, undo steps, console text and enabled entries. The fixture puts two
 * models into a scene, empties the undo history and records the move events, which tests take in
 * portions, so the order of the checks matters. A length in a command is divided by the measuring
 * and multiplied by the scale of the scene to give a scene length, and many expected positions
 * rest on that. The later tests use picked points, both to align two planes and to measure.
 */
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/parameter/argumentmatch.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_scene/commands/move/rotate.h"
#include "module_scene/commands/move/transform.h"
#include "module_scene/commands/move/translate.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tests/placement.h"
#include "module_scene/tests/program.h"
#include "module_scene/tree/pose.h"
#include "tests/support/userinput.h"

namespace zeb::scene {
namespace {

using namespace fixtures;
using namespace zeb::commands::scene;
using namespace zeb::events;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using zeb::main::Command;
using zeb::main::Overseer;
using zeb::main::UndoRedoManager;

const Matrix4 Identity = Matrix4::createIdentity();

/// Two models, of which the larger has a diagonal of 50: the scene shows them at twice their size.
struct MoveCommandsTest : ProgramTest
{
    // Members are initialised in the order written, so both blocks are in the scene before the
    // recorder starts and before the constructor clears the history.
    SceneVCGModel* const a = addBlock(*scene, "A", 4, 6, 8);
    SceneVCGModel* const b = addBlock(*scene, "B", 24, 32, 30);
    EventRecorder moves{SCENE_TRANSFORM_LOCKED, SCENE_ELEMENT_TRANSFORM_START, SCENE_ELEMENT_TRANSFORM_FINISHED,
                        SCENE_TRANSFORM_UNLOCKED};

    // The history is shared by the whole process; steps left by an earlier test would make
    // canUndo() true.
    MoveCommandsTest() { UndoRedoManager::clear(); }

    // Reduces the recorded events to their ids, in order of arrival. The record starts afresh with
    // each call, so a test that calls this after each command sees only the events of that
    // command.
    std::vector<unsigned long> takeMoves()
    {
        std::vector<unsigned long> ids;
        for (const auto& entry : moves.take())
            ids.push_back(std::get<0>(entry));
        return ids;
    }
    // The whole sequence has to match, so a move reported twice or a lock left open fails as well.
    void expectOneLockedMove()
    {
        EXPECT_THAT(takeMoves(), ElementsAre(SCENE_TRANSFORM_LOCKED, SCENE_ELEMENT_TRANSFORM_START,
                                             SCENE_ELEMENT_TRANSFORM_FINISHED, SCENE_TRANSFORM_UNLOCKED));
    }
    /// In the coordinates of the model's mesh.
    void pick(SceneElement* element, std::initializer_list<vcg::Point3<double>> points)
    {
        for (const auto& point : points)
            scene->addSelectedPoint(new SelectedPoint(element->getName(), point, scene.get()));
    }
};

TEST_F(MoveCommandsTest, BuildersWriteWhatTheyAreGiven)
{
    // Numbers are written without padding: 0.1234567 stays whole, 1000000 becomes 1e+06, and a
    // flag becomes 0 or 1.
    EXPECT_EQ(Translate::buildCommandString("Model1", 0.1234567, 1000000, -0.5, true),
              "translate(Model1,0.1234567,1e+06,-0.5,1)");
    // The name goes in as it is: %3 must not be taken for a placeholder when the numbers are
    // filled in, and the comma is not quoted. A caller with such a name has to quote it first, as
    // is done below.
    EXPECT_EQ(Translate::buildCommandString("50%3,x", 1.5, 0, -2, false), "translate(50%3,x,1.5,0,-2,0)");
    // The argument after the angle is 1 in both results and marks degrees; the caller does not
    // pass it. The axis can be given as numbers or as one flag each for x, y and z.
    EXPECT_EQ(Rotate::buildCommandString("Shell", 0., 0., 1., 90, false), "rotate(Shell,0,0,1,90,1,0)");
    EXPECT_EQ(Rotate::buildCommandString("%6", true, false, true, 1e-7, true), "rotate(%6,1,0,1,1e-07,1,1)");
    EXPECT_EQ(Transform::getCommandString(a), "transform(A,[1,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1])");

    const QString name = "a,b (50%1)";
    a->setName(name);
    run(Translate::buildCommandString(zeb::util::quoteArgument(name), 1, 0, 0, false));
    run(Rotate::buildCommandString(zeb::util::quoteArgument(name), 1., 2., 3., 33, false));
    const Matrix4 moved = a->getTransformMatrix();
    // A length of 1 at a scale of 2. The rotation in between leaves the position alone.
    EXPECT_EQ(moved[12], 2);
    const QString back = Transform::getCommandString(a);
    // Back to the start, so that the line has to restore the whole matrix. It must have quoted the
    // name itself and written enough digits to come within 1e-15.
    a->setTransformMatrix(Identity);
    run(back);
    EXPECT_THAT(numbersOf(a->getTransformMatrix()), areNear(numbersOf(moved), 1e-15));
}

TEST_F(MoveCommandsTest, TranslateTakesUserLengthsAndCanBeUndone)
{
    // A length of 1 becomes 1 / 0.5 * 2 = 4 in the scene, so (1,2,3) stands for (4,8,12). With the
    // last argument 0 this is added to the position, and x becomes 10 + 4 = 14.
    scene->setMeasuring(0.5);
    a->translate(10, 0, 0);
    a->rotate(1, 1, 0, 1);
    const Matrix4 before = a->getTransformMatrix();
    run("translate(A,1,2,3,0)");
    EXPECT_THAT(positionOf(*a), areNear({14, 8, 12}));
    expectOneLockedMove();
    scene->setFocus(a);
    // Without a name the focused element moves. The last argument 1 makes the numbers the new
    // position instead of a step, so x becomes 4 and not 18.
    run("translate(1,2,3,1)");
    EXPECT_THAT(positionOf(*a), areNear({4, 8, 12}));
    // The two commands are the only steps: the direct calls of translate() and rotate() above left
    // none, as canUndo() shows below.
    UndoRedoManager::undo();
    UndoRedoManager::undo();
    EXPECT_EQ(a->getTransformMatrix(), before);

    // A move by nothing adds no undo step, and it must not drop the undone ones either, or redo()
    // would have nothing to bring back.
    run("translate(A,0,0,0,0)");
    EXPECT_FALSE(UndoRedoManager::canUndo()) << "nothing has moved";
    UndoRedoManager::redo();
    EXPECT_THAT(positionOf(*a), areNear({14, 8, 12}));
}

TEST_F(MoveCommandsTest, RotateTurnsAgainstTheRightHandedSenseAndKeepsThePosition)
{
    a->translate(5, 6, 7);
    // Matrices are written column by column, with the position in the last column. A quarter turn
    // about z takes x to -y, hence the first column (0,-1,0). The axis need not have length 1, and
    // a turn is applied on top of the earlier ones. After the angle, 1 stands for degrees and 0
    // for radians. A last argument of 1 drops the earlier rotation, so the fourth step leaves just
    // the quarter turn about y and the fifth no rotation at all.
    const std::pair<const char*, std::vector<double>> steps[] = {
        {"rotate(A,0,0,1,90,1,0)", {0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1}},
        {"rotate(A,1,1,1,0,1,0)", {0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1}},
        {"rotate(A,2,0,0,90,1,0)", {0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 5, 6, 7, 1}},
        {"rotate(0,3,0,1.5707963267948966,0,1)", {0, 0, 1, 0, 0, 1, 0, 0, -1, 0, 0, 0, 5, 6, 7, 1}},
        {"rotate(A,1,0,0,0,1,1)", {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1}}};
    // The fourth line gives no name and depends on the focus.
    scene->setFocus(a);
    for (const auto& [command, matrix] : steps) {
        SCOPED_TRACE(command);
        run(command);
        EXPECT_THAT(numbersOf(a->getTransformMatrix()), areNear(matrix, 1e-15));
        // This holds for the turn by 0 degrees too, which changes no number but is still reported
        // as a move.
        expectOneLockedMove();
    }
}

TEST_F(MoveCommandsTest, WhatIsRefusedTellsWhyAndMovesNothing)
{
    // Each entry holds a line, the log level and a part of the message. 1e308 is finite, but twice
    // as much, as the scale would make it, exceeds the largest double of about 1.8e308. The matrix
    // without an inverse has a third column of zeros. The 70 is the fourth number, which is the
    // bottom of the first column and so part of the last row.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"translate(A,1,2,3)", "DEBUG", "Parameter failure"},
        {"translate(A,nan,0,0,0)", "DEBUG", "Parameter failure"},
        {"translate(A,1e308,0,0,0)", "DEBUG", "Parameter failure"},
        {"translate(nobody,1,2,3,0)", "DEBUG", "No selected element"},
        {"translate(1,2,3,0)", "DEBUG", "No selected element"},
        {"translate(Coordinatesystem,1,2,3,0)", "DEBUG", "Element 'Coordinatesystem' is not transformable"},
        {"rotate(A,0,0,1,inf,1,0)", "WARNING", "Parameter failure"},
        {"rotate(nobody,0,0,1,90,1,0)", "WARNING", "No selected scene element"},
        {"rotate(A,0,0,0,0,1,0)", "WARNING", "Not a valid rotation axis"},
        {"rotate(Coordinatesystem,0,0,1,90,1,0)", "WARNING", "Element 'Coordinatesystem' is not transformable"},
        {"transform(A,[nan,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1])", "WARNING", "Parameter failure"},
        {"transform(A,[1,2,3])", "ERROR", "Invalid size (3) of vector found"},
        {"transform(A,[1,0,0,0,0,1,0,0,0,0,0,0,9,0,0,1])", "DEBUG", "the matrix has no inverse"},
        {"transform(A,[1,0,0,70,0,1,0,0,0,0,1,0,0,0,0,1])", "DEBUG", "the last row of the matrix is not 0 0 0 1"},
        {"transform(nobody,[1,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1])", "WARNING", "Element with name 'nobody' wasn't found"},
        {"transform(Coordinatesystem,[1,0,0,0,0,1,0,0,0,0,1,0,9,0,0,1])", "DEBUG", "is not transformable"}};
    for (const auto& [command, level, message] : cases) {
        // A capture for each line keeps a message from being credited to another command.
        testing::internal::CaptureStderr();
        run(command);
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::AllOf(HasSubstr(level), HasSubstr(message)))
            << command;
    }
    EXPECT_EQ(a->getTransformMatrix(), Identity);
    // The root is the element called Coordinatesystem in the lines above.
    EXPECT_EQ(scene->getRootNode()->getTransformMatrix(), Identity);
    EXPECT_FALSE(UndoRedoManager::canUndo());
}

TEST_F(MoveCommandsTest, TransformIsAMoveAndItsRecordOfTheMouseIsNone)
{
    // Taken while A still stands at the identity. If execute() applied that matrix after the move,
    // A would jump back; it has to leave the matrix alone and send no events.
    const std::unique_ptr<Transform> record(Transform::getTransformCommand(a));
    run("transform(A,[0,1,0,0,-1,0,0,0,0,0,1,0,10,20,30,1])");
    expectOneLockedMove();
    record->execute();
    EXPECT_THAT(numbersOf(a->getTransformMatrix()), ElementsAre(0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 10, 20, 30, 1));
    EXPECT_THAT(takeMoves(), IsEmpty());
    // One undo reaches the identity, so executing the record has put no step of its own on top.
    UndoRedoManager::undo();
    EXPECT_EQ(a->getTransformMatrix(), Identity);
}

TEST_F(MoveCommandsTest, TransformBringsThePivotAlongInOneStep)
{
    a->setOriginPosition(10, 20, 30);
    const Pose moved = getPose(*a);
    // The second argument has the pivot written into the line as well.
    const std::unique_ptr<Transform> record(Transform::getTransformCommand(a, true));
    const QString text = zeb::main::writeCommandString(record->getName(), record->getSelectedParameterSet());
    // Puts A back without a command, which sends no events and adds no undo step. From here on
    // only the line can restore the pose.
    takePoses({{a, Pose()}});
    run(text);
    EXPECT_TRUE(getPose(*a) == moved) << qPrintable(text);
    expectOneLockedMove();
    // Matrix and pivot come back together; as two steps, they would leave canUndo() true.
    UndoRedoManager::undo();
    EXPECT_TRUE(getPose(*a) == Pose());
    EXPECT_FALSE(UndoRedoManager::canUndo());

    run("addclippingplane");
    // The same line, pivot included, is run for a clipping plane, whose origin has to stay as it
    // was.
    run(QString(text).replace("(A,", "(ClippingPlane,"));
    EXPECT_EQ(find("ClippingPlane")->getOrigin(), Identity);
}

TEST_F(MoveCommandsTest, AListenerThatThrowsLeavesNoLockBehind)
{
    const auto fail = [](const zeb::main::Event*) { throw std::runtime_error("out of order"); };
    // START is sent after LOCKED, so the exception leaves the command while the scene is locked.
    // The lock has to be released on this way out too, or later moves would find the scene locked.
    const zeb::test::Listener failing(SCENE_ELEMENT_TRANSFORM_START, fail);
    scene->setFocus(a);
    for (const char* command : {"translate(1,2,3,0)", "rotate(0,0,1,90,1,0)", "origintranslate(1,2,3)"}) {
        run(command);
        EXPECT_THAT(takeWarnings(), testing::SizeIs(1)) << command;
        EXPECT_FALSE(scene->isTransformLocked()) << command;
    }
}

TEST_F(MoveCommandsTest, EntriesFollowTheFocusAndTheLock)
{
    const auto expectEnabled = [](bool isEnabled) {
        for (const char* command : {"translate", "rotate", "alignpresetcenters"})
            EXPECT_EQ(actionOf(command)->isEnabled(), isEnabled) << command;
    };
    expectEnabled(false);
    scene->setFocus(a);
    expectEnabled(true);
    // The focus goes to B under the lock, so the entries must not follow the focus alone.
    // Unlocking then has to enable them without another change of focus.
    scene->transformLock();
    scene->setFocus(b);
    expectEnabled(false);
    scene->transformUnlock();
    expectEnabled(true);
    // The root can have the focus, but it cannot be transformed.
    scene->setFocus(scene->getRootNode().get());
    expectEnabled(false);
}

TEST_F(MoveCommandsTest, FormsNameWhatTheyMove)
{
    scene->setFocus(a);
    zeb::main::Command* const command = zeb::main::ModuleManager::getCommand("rotate");
    // The form stays open while focus and selection change below, and its title has to follow
    // them.
    const std::unique_ptr<QWidget> form(command->getGUIWindow(command->getCommandGUIDescriptors().front()));
    EXPECT_EQ(form->windowTitle(), "Rotate element: A");
    scene->setFocus(b);
    EXPECT_SOON(form->windowTitle(), "Rotate element: B");
    run("selectsceneelements([A,B])");
    EXPECT_SOON(form->windowTitle(), "Rotate element: 2 elements");
}

TEST_F(MoveCommandsTest, TheOriginOfTheFocusedModelGoesToAPosition)
{
    // With a pivot that is already turned, the test shows that the command sets its position and
    // keeps its rotation.
    const Matrix4 turn = Matrix4::createRotation({0, 0, 1, 0}, 1);
    a->setOrigin(turn);
    // With a measuring of 4 and a scale of 2, 10 becomes 10 / 4 * 2 = 5 and -2 becomes -1.
    scene->setMeasuring(4);
    run("origintranslate(10,0,0)");
    EXPECT_THAT(takeMoves(), IsEmpty()) << "nothing has the focus";

    scene->setFocus(a);
    // The second pass ends at the same origin, so the numbers are a position and not a step. It is
    // reported as a move all the same.
    for (int i = 0; i < 2; ++i) {
        run("origintranslate(10,0,-2)");
        EXPECT_EQ(a->getOrigin(), Matrix4::createTranslation(5, 0, -1) * turn);
        expectOneLockedMove();
    }
    EXPECT_EQ(a->getTransformMatrix(), Identity);

    takeConsole();
    run("origintranslate(x,0,0)");
    scene->setFocus(scene->getRootNode().get());
    run("origintranslate(1,0,0)");
    EXPECT_THAT(takeConsole(),
                ElementsAre("Parameter failure", "Origin of the element Coordinatesystem cannot changed!"));
    EXPECT_THAT(takeMoves(), IsEmpty());
}

TEST_F(MoveCommandsTest, ModelsGoBackToWhereTheirFilesHadThem)
{
    // The centres are in file units. B serves as the reference below and goes to the identity,
    // while A goes to the difference of the centres at a scale of 2: ((10 - 12) * 2, (0 - 1) * 2,
    // 0) = (-4,-2,0).
    a->setPreSetCenter({10, 0, 0});
    b->setPreSetCenter({12, 1, 0});
    a->setOrigin(Matrix4::createTranslation(1, 2, 3));
    run("rotate(A,1,2,3,40,1,0)");
    run("translate(B,1,2,3,0)");
    run("addclippingplane");
    // A clipping plane does not count as a model, so this selection has nothing to align B with.
    run("selectsceneelements([B,ClippingPlane])");
    run("alignpresetcenters");
    EXPECT_THAT(positionOf(*b), areNear({2, 4, 6})) << "one model is not enough";

    run("selectsceneelements([ClippingPlane,B,A])");
    run("alignpresetcenters");
    EXPECT_EQ(b->getTransformMatrix(), Identity);
    EXPECT_EQ(a->getTransformMatrix(), Matrix4::createTranslation(-4, -2, 0));
    // Besides its rotation, A also gives up the pivot set above.
    EXPECT_EQ(a->getOrigin(), Identity);

    EXPECT_THAT(namesOf(scene->getSelectedElements()), ElementsAre("ClippingPlane", "B", "A"));
    const std::vector<double> middle = positionOf(*scene->getSelectionNode());
    // The group moves by (2,4,6), which takes A from (-4,-2,0) to (-2,2,6). Clearing the history
    // afterwards leaves the alignment as the only step to undo.
    run("translate(MultipleElementsSelection,1,2,3,0)");
    UndoRedoManager::clear();
    run("alignpresetcenters");
    EXPECT_EQ(b->getTransformMatrix(), Identity);
    EXPECT_THAT(positionOf(*scene->getSelectionNode()), areNear(middle));
    UndoRedoManager::undo();
    EXPECT_THAT(positionOf(*a), areNear({-2, 2, 6})) << "both come back in one step";
    EXPECT_THAT(positionOf(*b), areNear({2, 4, 6}));
    EXPECT_FALSE(UndoRedoManager::canUndo());
}

TEST_F(MoveCommandsTest, AGroupFollowsWhatItsMembersDoWithoutIt)
{
    auto& group = static_cast<MultipleElementsSelection&>(*scene->getSelectionNode());
    // Reads centre and radius and then has the group work them out anew. Equal values mean that
    // they were up to date before this update().
    const auto expectFitting = [&group](const char* after) {
        const auto middle = group.getCenter();
        const double radius = group.getRadius();
        group.update();
        EXPECT_EQ(group.getCenter(), middle) << after;
        EXPECT_EQ(group.getRadius(), radius) << after;
    };
    // Its diagonal of 500 and its height of 900 change centre and radius so much that a group
    // still reckoning with it would be noticed.
    addBlock(*scene, "Largest", 240, 320, 300)->setTransformMatrix(Matrix4::createTranslation(0, 0, 900));
    run("selectsceneelements([A,B,Largest])");
    run("translate(MultipleElementsSelection,0,0,9,0)");
    run("selectsceneelements([A,B])");
    // This moves Largest back as well, although it is no longer a member of the group.
    UndoRedoManager::undo();
    expectFitting("undo of a move with one member more");
    run("selectsceneelements([A,B,Largest])");
    UndoRedoManager::redo();
    expectFitting("redo with the members that were not selected at the undo");
    run("selectsceneelements([A,B])");
    // Two members move on their own and an element outside the group goes away; none of these
    // lines names the group.
    for (const char* line : {"translate(B,100,0,0,0)", "rotate(A,0,0,1,30,1,0)", "removesceneelement(Largest)"}) {
        run(line);
        expectFitting(line);
    }
}

TEST_F(MoveCommandsTest, AMacroKeepsAMoveByNothingWhichFindsContactsButNoneThatWasRefused)
{
    auto* const recorder = Overseer::getCommandProcessor()->getMacroRecorder();
    recorder->start();
    // A move by nothing adds no undo step, but it does go into the macro.
    Overseer::executeCommand("translate(A,0,0,0,0)", Command::Inline, true);
    // The listener answers through the data of the event: false refuses the move. It stays in
    // force to the end of the test, so the next translate is refused and must leave no line.
    const zeb::test::Listener refusal(SCENE_ELEMENT_TRANSFORM_STARTING, [](const zeb::main::Event* event) {
        *static_cast<bool*>(event->getData()) = false;
    });
    Overseer::executeCommand("translate(A,1,0,0,0)", Command::Inline, true);
    recorder->stop();
    EXPECT_THAT(recorder->getLines(), ElementsAre("translate(A,0,0,0,0)"));
}

TEST_F(MoveCommandsTest, AlignedPlanesAreParallelHoweverTheyStood)
{
    // The normal of three successive points where they are now: those of A start at 0, those of B
    // at 3. Its sign depends on the order of the points, so equal normals mean the same direction
    // and not just parallel planes.
    const auto normalFrom = [this](int first) {
        const Scene::PointList list = scene->getSelectedPoints();
        const auto point = [&](int i) { return (*std::next(list.begin(), first + i))->getPoint(); };
        return numbersOf((point(2) - point(0)).cross(point(1) - point(0)).normalized());
    };
    pick(a, {{0, 0, 1}, {2, 0, 1}, {0, 3, 1}});
    pick(b, {{0, 0, 5}, {4, 0, 5}, {0, 4, 5}});
    const Matrix4 flip = Matrix4::createRotation({0, 1, 0, 0}, M_PI);
    const Matrix4 askew = Matrix4::createRotation({0.6, 0.8, 0, 0}, 1);
    const Matrix4 alongX = Matrix4::createRotation({0, 1, 0, 0}, M_PI / 2);
    // The first two pairs need a turn about some slanting or level axis, the third needs none. In
    // the last three the normals are exactly opposite. There, as with equal normals, the cross
    // product of the two is zero and gives no axis to turn about.
    const std::pair<Matrix4, Matrix4> cases[] = {{askew, alongX},  {Identity, askew},       {askew, askew},
                                                 {flip, Identity}, {alongX * flip, alongX}, {askew * flip, askew}};
    for (const auto& [turnOfA, turnOfB] : cases) {
        a->setTransformMatrix(Matrix4::createTranslation(7, 8, 9) * turnOfA);
        b->setTransformMatrix(turnOfB);
        run("alignmodels()");
        EXPECT_THAT(normalFrom(0), areNear(normalFrom(3)));
        // Without a distance A is only turned: it keeps its position, and B does not move at all.
        EXPECT_THAT(positionOf(*a), ElementsAre(7, 8, 9));
        EXPECT_EQ(b->getTransformMatrix(), turnOfB);
        EXPECT_THAT(takeMoves(), ElementsAre(SCENE_TRANSFORM_LOCKED, SCENE_ELEMENT_TRANSFORM_START,
                                             SCENE_ELEMENT_TRANSFORM_FINISHED, SCENE_TRANSFORM_UNLOCKED));
    }
}

TEST_F(MoveCommandsTest, WithADistanceThePickedPlanesStandSoFarApart)
{
    b->translate(100, 0, 0);
    // A starts turned and off to the side; each later case starts from where the one before has
    // left it.
    a->setTransformMatrix(Matrix4::createTranslation(7, 8, 9) * Matrix4::createRotation({0.6, 0.8, 0, 0}, 1));
    // The circle through the points of B has its centre at (3, 4, ±15), the scene doubles it.
    const std::tuple<double, double, std::vector<double>> cases[] = {
        {1, 15, {106, 8, 30 + 10}}, {1, -15, {106, 8, -30 - 10}}, {5, 15, {106, 8, 30 + 2}}};
    // The centre lies at x = 100 + 3 * 2 = 106 and y = 4 * 2 = 8. The distance of 5 becomes 10 in
    // the scene, or 5 / 5 * 2 = 2 with a measuring of 5. It leads away from the middle of B:
    // upwards from the side at 15, downwards from the one at -15.
    for (const auto& [measuring, z, center] : cases) {
        scene->setMeasuring(measuring);
        scene->clearSelectedPoints();
        // The right angle is at the third point, so the first two are the ends of the longest
        // side.
        pick(a, {{2, 0, 1}, {0, 3, 1}, {0, 0, 1}});
        pick(b, {{0, 0, z}, {8, 4, z}, {3, 9, z}});
        run("alignmodels(5)");
        // With a right angle, the centre is the middle of the longest side.
        const Scene::PointList points = scene->getSelectedPoints();
        const zeb::math::Vector3 doubled = points.front()->getPoint() + (*std::next(points.begin()))->getPoint();
        EXPECT_THAT(numbersOf(doubled * (scene->getGlobalScalingFactor() / 2)), areNear(center));
    }
}

TEST_F(MoveCommandsTest, AligningTellsWhenTheModelIsTurnedTowardsTheOther)
{
    // Both orders pick the same side of A, but their normals are opposite. The points of B run the
    // same way round as the first order, so only the second makes A turn over.
    const std::vector<std::vector<vcg::Point3<double>>> orders = {{{0, 0, 4}, {2, 0, 4}, {0, 3, 4}},
                                                                  {{0, 0, 4}, {0, 3, 4}, {2, 0, 4}}};
    for (const bool isReversed : {false, true}) {
        scene->clearSelectedPoints();
        for (const auto& point : orders[isReversed])
            pick(a, {point});
        pick(b, {{0, 0, 15}, {8, 0, 15}, {0, 9, 15}});
        takeConsole();
        run("alignmodels(1)");
        EXPECT_EQ(takeConsole().join(' ').contains("'A' lies between its picked side and 'B'"), !isReversed);
        // The side of B is at 15 * 2 = 30 and the distance adds 2, so the picked side of A comes
        // to 32. It is 4 * 2 = 8 away from the middle of A, which ends at 24 if A is not turned,
        // hence the warning, and at 40 if it is.
        EXPECT_THAT(positionOf(*a)[2], testing::DoubleNear(isReversed ? 30 + 2 + 8 : 30 + 2 - 8, 1e-9));
    }
}

TEST_F(MoveCommandsTest, AligningNeedsTwoPlanesOnTwoModels)
{
    const QString notEnough = "You have to select 3 Points per model for 2 models";
    // A refused alignment still takes the lock and has to give it back, with no START in between.
    const auto expectRefused = [this](const char* command, const QStringList& warnings) {
        run(command);
        EXPECT_EQ(takeWarnings(), warnings);
        EXPECT_THAT(takeMoves(), ElementsAre(SCENE_TRANSFORM_LOCKED, SCENE_TRANSFORM_UNLOCKED));
    };
    expectRefused("alignmodels()", {notEnough});
    pick(a, {{0, 0, 1}, {2, 0, 1}, {0, 3, 1}});
    pick(b, {{0, 0, 0}, {0.1, 0.2, 0.3}});
    EXPECT_FALSE(actionOf("alignmodels")->isEnabled());
    expectRefused("alignmodels(1)", {notEnough});
    pick(b, {{0.3, 0.6, 0.9}}); // on the same line
    // The entry goes by the number of points; whether they span a plane is found out when the
    // command runs. These decimals are not exact in binary, so a comparison with exactly zero
    // could miss that they are in line.
    EXPECT_TRUE(actionOf("alignmodels")->isEnabled());
    expectRefused("alignmodels(1)", {notEnough});
    expectRefused("alignmodels(far)", {"Parameter failure"});
    // The seventh point of all is also the fourth on B, so both limits are exceeded and each gives
    // its own warning.
    pick(b, {{1, 0, 0}});
    EXPECT_FALSE(actionOf("alignmodels")->isEnabled());
    expectRefused("alignmodels()", {"Too much points selected - only 6 points for two planes allowed",
                                    "Only 3 points per model are allowed"});

    scene->clearSelectedPoints();
    SceneElement* const root = scene->getRootNode().get();
    pick(root, {{0, 0, 1}, {2, 0, 1}, {0, 3, 1}});
    pick(b, {{0, 0, 5}, {4, 0, 5}, {0, 4, 6}});
    expectRefused("alignmodels()", {"Element 'Coordinatesystem' is not transformable"});
    // This leaves two points on the root, three on B and, with the next line, one on A: six as
    // required, but on three elements.
    scene->removeSelectedPoint(0u);
    pick(a, {{0, 0, 0}});
    expectRefused("alignmodels()", {"Only two models are allowed"});

    scene->clearSelectedPoints();
    pick(a, {{0, 0, 1}, {2, 0, 1}, {0, 3, 1}});
    pick(b, {{0, 0, 5}, {4, 0, 5}, {0, 4, 6}});
    // The points of a removed element no longer count, which leaves the three on B.
    scene->removeElement(a);
    expectRefused("alignmodels()", {notEnough});
}

TEST_F(MoveCommandsTest, MeasureTakesOnlyValuesThatLengthsCanBeDividedBy)
{
    // Each entry holds a line, the measuring after it and the warnings. Given two points, the
    // measuring is the length divided by their distance, here 10 / 5 = 2. A length of 0 would give
    // 0 / 5 = 0, and points that almost coincide would divide by next to nothing; both leave the
    // old value.
    const std::tuple<const char*, double, QStringList> steps[] = {
        {"measure(3)", 3, {}},
        {"measure(3)", 3, {}},
        {"measure(-2)", 3, {"Measuring cannot be 0.0"}}, // the scene's own limit
        {"measure(10,[0,0,5],[0,0,0])", 2, {}},
        {"measure(0)", 2, {"Measure value cannot be 0 - ignoring."}},
        {"measure(nan)", 2, {"Parameter failure"}},
        {"measure(10,[0,0,0],far)", 2, {"Parameter failure"}},
        {"measure(0,[0,0,0],[0,0,5])", 2, {"Measure results to 0 - ignoring."}},
        {"measure(10,[0,0,0],[0,0,1e-13])", 2, {"The points are too close to each other to measure - ignoring."}},
        {"measure(10,[0,0],[1])", 2, {"Invalid size (2) of vector 1 found"}},
        {"measure(10,[0,0,0],[1])", 2, {"Invalid size (1) of vector 2 found"}}};
    takeConsole();
    for (const auto& [command, measuring, warnings] : steps) {
        const double before = scene->getMeasuring();
        run(command);
        EXPECT_EQ(scene->getMeasuring(), measuring) << command;
        // The message is due only when the value has changed, so the repeated measure(3) and the
        // refused lines must not print it.
        const QString change =
            QString("One unit of the files is now %1 mm long, and not %2 mm. All lengths and areas change with it.");
        EXPECT_EQ(takeConsole().filter("One unit").join(""),
                  measuring == before ? QString() : change.arg(measuring).arg(before));
        EXPECT_EQ(takeWarnings(), warnings) << command;
    }
}

TEST_F(MoveCommandsTest, MeasureOffersExactlyTwoSelectedPoints)
{
    // Set 0 takes a length alone, set 1 a length and two points. The return type is spelt out
    // because a deduced one would copy the list.
    const auto getParameters = [](int set) -> const std::deque<zeb::main::AbstractParameter*>& {
        return zeb::main::ModuleManager::getCommand("measure")->getParameterSets()[set].getParameterList();
    };
    const auto expectOffered = [&](const QString& first, const QString& second) {
        const auto& parameters = getParameters(1);
        EXPECT_EQ(parameters[1]->getDefaultParameterForDefaultGUI(), first);
        EXPECT_EQ(parameters[2]->getDefaultParameterForDefaultGUI(), second);
        EXPECT_EQ(actionOf("measure", 1)->isEnabled(), !first.isEmpty());
    };
    pick(a, {{1.5, 0, -2}});
    expectOffered({}, {});
    // The points are offered in file units, untouched by the scale of 2, and with all their
    // digits.
    pick(b, {{512345.6789, 0, 0}});
    expectOffered("[1.5,0,-2]", "[512345.6789,0,0]");
    pick(b, {{1, 2, 3}});
    expectOffered({}, {});
    scene->removeSelectedPoint(0u);
    expectOffered("[512345.6789,0,0]", "[1,2,3]");
    // The points move with their models, and the length is asked for the line as it is now.
    run("translate(B,1,0,0,0)");
    run("measure(2.5)");
    // The form is built and deleted at once; only what building it does to the defaults matters
    // here.
    delete zeb::main::ModuleManager::getCommand("measure")->getGUIWindow(nullptr);
    expectOffered("[512346.6789,0,0]", "[2,2,3]");
    EXPECT_EQ(getParameters(0)[0]->getDefaultParameterForDefaultGUI(), "2.5");
    // The line also runs 2 in y and 3 in z, which lengthens it by about 13 / (2 * 512344) =
    // 0.00001, well within the tolerance.
    EXPECT_NEAR(getParameters(1)[0]->getDefaultParameterForDefaultGUI().toDouble(), 2.5 * 512344.6789, 0.001);
}

} // namespace
} // namespace zeb::scene
