// Points and triangles in the scene: adding, moving and storing them, and starting along them.

#include "module_trajectory/tests/pathtools.h"

#include "kernel/gui/qcolorframe.h"
#include "kernel/main/command/undoredomanager.h"
#include "module_history/historyhandler.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_trajectory/runguard.h"
#include "tests/support/plytext.h"

#include <QCheckBox>
#include <QDoubleSpinBox>
#include <QSlider>
#include <QXmlStreamReader>

using namespace testing;
using namespace zeb::scene;
using namespace zeb::trajectory;
using namespace zeb::trajectory::fixtures;
using zeb::main::UndoRedoManager;
using zeb::math::Matrix4;
using zeb::math::Vector4;
using zeb::project::fixtures::readEntry;
using zeb::scene::fixtures::PlainElement;
using zeb::test::actionOf;

namespace {

// Tolerance for lengths that have gone through matrix products and inverses, where rounding rules
// out a test for equality.
constexpr double Exact = 1e-9;

// Lists the columns one after another, so the corners of a triangle come out as x, y, z, 1 of the
// first, then of the second, then of the third.
template <unsigned Columns>
std::vector<double> valuesOf(const zeb::math::Matrix<double, 4, Columns>& matrix)
{
    return {matrix.data(), matrix.data() + 4 * Columns};
}

// Also fails when the number of values differs, because Pointwise compares the sizes first.
auto isNear(const std::vector<double>& values, double tolerance = Exact)
{
    return Pointwise(DoubleNear(tolerance), values);
}

// Gives what the element writes of itself, without a root around it. fromXml takes the same kind
// of fragment.
QString toXml(SceneElement& element)
{
    QString text;
    QXmlStreamWriter writer(&text);
    element.saveTo(&writer, nullptr, false);
    writer.writeEndDocument();
    return text.trimmed();
}

// Builds an element of the type through the factory and hands it each start tag in turn, with no
// project behind it. The result is null if the factory made something of another class.
template <class Element>
zeb::util::ZPointer<Element> fromXml(const QString& text)
{
    const ElementHandle element = SceneElementFactory::getInstance()->createElement(Element::TypeName);
    // A reader accepts just one root, so the fragment is wrapped in one. The next line steps into
    // that root, which keeps it from being offered to loadFrom.
    QXmlStreamReader reader("<element>" + text + "</element>");
    reader.readNextStartElement();
    std::atomic<bool> abort{false};
    while (!reader.atEnd())
        if (reader.readNext() == QXmlStreamReader::StartElement)
            element->loadFrom(&reader, nullptr, _GlobalScene().get(), abort);
    return dynamic_cast<Element*>(element.get());
}

// Works on the scene as a user would, by selection, picked points and menu entries, and reads back
// the poses that the triangles have recorded.
struct PathTools : PathToolsTest
{
    // In the scene's lengths, unlike heightOf, so the two can be compared directly only while a
    // user's length equals a scene length. Throws if the triangle has no pose for the model.
    double recordedHeight(std::size_t n, const QString& model = "cube") const
    {
        return triangle(n).getElementMatrices().at(find(model)).transform(2, 3);
    }

    // The commands then address the selection as MultipleElementsSelection. An empty list ends it.
    void select(const QStringList& names)
    {
        SceneElement::List elements;
        for (const QString& name : names)
            elements.push_back(find(name));
        fire(zeb::events::SCENE_ELEMENTS_SELECTION, &elements);
    }

    // The point is given in the model's own frame: (0, 0, 1) on a cube at height 5 lies at height
    // 6 in the scene.
    void pick(const QString& model, const vcg::Point3<double>& local)
    {
        m_Scene->addSelectedPoint(new SelectedPoint(model, local, m_Scene.get()));
    }

    /// What the entry of a command runs, once that has ended.
    QStringList trigger(const QString& command)
    {
        zeb::test::UserCommands commands;
        // The entry may become enabled a little after the change that allows it, so this waits
        // instead of looking once.
        EXPECT_SOON(actionOf(command)->isEnabled(), true);
        auto* const entry = zeb::main::ModuleManager::getCommand(command)->getCommandGUIDescriptors().front();
        entry->getGUIOpenFunction()(entry->getQAction(), entry);
        // Without this wait the list could be taken before the command has run. The waiting
        // command itself does not turn up in the list, which is why tests can compare it as a
        // whole.
        waitForCommands();
        return commands.take();
    }

    static std::size_t countSavepoints() { return zeb::history::HistoryHandler::getInstance()->getSavepoints().size(); }
};

} // namespace

// The place of the focused element is the default for a new point, except that a focused path
// gives the origin. The tiny 1e-7 checks that small numbers survive the way through the command's
// text.
TEST_F(PathTools, ANewPointStartsOnTheFocusedElementAndEndsThePath)
{
    EXPECT_THAT(trigger("addscenepathpoint"), ElementsAre("addscenepathpoint(0,0,0)"));
    runAll({"translate(cube,1.5,-2,1e-7,1)"});
    m_Scene->setFocus(find("cube").get());
    EXPECT_THAT(trigger("addscenepathpoint"), ElementsAre("addscenepathpoint(1.5,-2,1e-07)"));
    m_Scene->setFocus(find("ScenePath").get());
    EXPECT_THAT(trigger("addscenepathpoint"), ElementsAre("addscenepathpoint(0,0,0)"));
    EXPECT_THAT(zeb::scene::fixtures::namesOf(find("ScenePath")->getChilds()),
                ElementsAre("ScenePathPoint", "ScenePathPoint_1", "ScenePathPoint_2"));

    const ElementHandle point = find("ScenePathPoint_1");
    // The ray runs straight down, 2.4 in x and 4.9 in y beside the point at (1.5, -2), and hits.
    // At 2.6 in x it misses.
    EXPECT_TRUE(point->intersect({3.9, 2.9, 50, 1}, {3.9, 2.9, 0, 1}, nullptr));
    EXPECT_FALSE(point->intersect({4.1, 2.9, 50, 1}, {4.1, 2.9, 0, 1}, nullptr));
    find("ScenePath")->setVisible(false);
    // A point is hidden along with its path, although its own visibility was not touched.
    EXPECT_FALSE(point->isVisible());
    EXPECT_EQ(toXml(*find("ScenePath")), "<visible>0</visible>");

    // The entry follows the lock at once, so these checks need no waiting.
    m_Scene->structureLock();
    EXPECT_FALSE(actionOf("addscenepathpoint")->isEnabled());
    m_Scene->structureUnlock();
    EXPECT_TRUE(actionOf("addscenepathpoint")->isEnabled());
}

TEST_F(PathTools, ATriangleReproducesItsCornersFromALevelFrame)
{
    // A tilted triangle, a level one, and three corners on one line, for which no normal exists.
    const std::array<Vector4, 3> cases[] = {{{{1, 2, 3, 1}, {4, -1, 7, 1}, {0, 5, 9, 1}}},
                                            {{{0, 0, 5, 1}, {0, 3, 5, 1}, {3, 0, 5, 1}}},
                                            {{{0, 0, 0, 1}, {1, 1, 0, 1}, {2, 2, 0, 1}}}};
    for (const auto& [a, b, c] : cases) {
        const zeb::util::ZPointer<SceneTriangle> made = new SceneTriangle("T");
        made->setPoints(a, b, c);
        const SceneTriangle::Corners corners = made->getTransformedPoints();
        EXPECT_THAT(valuesOf(corners), isNear({a[0], a[1], a[2], 1, b[0], b[1], b[2], 1, c[0], c[1], c[2], 1}));
        // The centre is the middle between the first two corners, for instance (2.5, 0.5, 5) in
        // the first case, and not the mean of all three.
        EXPECT_LT((made->getCenter() - (a + b) / 2).length(), Exact);
        const Vector4 normal = (c - a).cross(b - a).normalized();
        // Corners on a line give a cross product of zero, so there is no direction to compare.
        // Their positions and centre must still be right.
        if (normal.length() > 0) {
            EXPECT_LT((made->getCompleteTransformMatrix() * Vector4(0, 0, 1, 0) - normal).length(), Exact);
        }
    }
    layOutTriangles();
    // Corners are stored relative to their mean, here (1, 1, 9), so (3, 0, 9) becomes (2, -1, 0).
    // The height is left to the transform.
    EXPECT_THAT(toXml(triangle(1)).toStdString(),
                HasSubstr(R"(<points><point idx="0" x="-1" y="-1" z="0" h="1"/><point idx="1" x="2" y="-1" z="0" )"
                          R"(h="1"/><point idx="2" x="-1" y="2" z="0" h="1"/></points>)"));
}

// Focusing a triangle puts the models into the poses it has recorded, and moving it takes its
// model along. Both are checked here, with the cases in which nothing may move.
TEST_F(PathTools, ATriangleIsAHandleOfItsModel)
{
    layOutTriangles();
    EXPECT_EQ(heightOf("cube"), 9);
    runAll({"translate(sheet,0,0,-1,0)"});
    m_Scene->setFocus(&triangle(0));
    EXPECT_EQ(heightOf("cube"), 5);
    EXPECT_EQ(heightOf("sheet"), -50) << "all models go back";
    {
        // While a run holds the scene, a change of focus must leave the models where the run has
        // them. The guard's scope ends before the next focus.
        RunGuard search(*zeb::main::ModuleManager::getCommand("clearpoints"));
        search.lockScene();
        m_Scene->setFocus(&triangle(1));
        EXPECT_EQ(heightOf("cube"), 5);
    }
    // Triangle 1 has kept the focus from the locked part, so the focus goes by way of triangle 0
    // before it returns.
    m_Scene->setFocus(&triangle(0));
    m_Scene->setFocus(&triangle(1));
    EXPECT_EQ(heightOf("cube"), 9);

    // The corners in the cube's own frame stay the same exactly when cube and triangle move as one
    // body.
    const auto cornersOnCube = [&] {
        return valuesOf(find("cube")->getTransformMatrix().getInverse() * triangle(1).getTransformedPoints());
    };
    const std::vector<double> before = cornersOnCube();
    runAll({"rotate(SceneTriangle_1,1,2,3,40,1,0)"});
    runAll({"origintranslate(1,2,3)"});
    EXPECT_THAT(cornersOnCube(), isNear(before));

    const Matrix4 pose = find("cube")->getTransformMatrix();
    triangle(1).transformStart(true);
    triangle(1).setOriginPosition(7, 8, 9);
    {
        // The listener answers the starting event with false and so refuses the step. It lives for
        // this one translate, not for transformFinish.
        const zeb::project::fixtures::Listener refuser(zeb::events::SCENE_ELEMENT_TRANSFORM_STARTING, [](auto event) {
            *static_cast<bool*>(event->getData()) = false;
        });
        triangle(1).translate(20, 0, 0);
    }
    triangle(1).transformFinish(nullptr);
    EXPECT_EQ(find("cube")->getTransformMatrix(), pose) << "neither the pivot nor a refused step moves it";
    // Start and finish must stay paired even when a step between them was refused; otherwise one
    // of these messages would appear.
    EXPECT_THAT(takeConsole(), Not(AnyOf(HasSubstr("twice"), HasSubstr("without start"))));
}

TEST_F(PathTools, FarAwayAModelFollowsSmallStepsToo)
{
    const QString there = "4500000,0,0,4500003,0,0,4500000,3,0";
    runAll({"translate(cube,4500000,0,0,1)", "addscenetriangle(" + there + ",cube)"});
    const Vector4 before = find("cube")->getCenter();
    runAll({"translate(SceneTriangle,0.003,0,0,0)"});
    EXPECT_NEAR((find("cube")->getCenter() - before)[0], toSceneLength(*m_Scene, 0.003), 1e-6);
}

TEST_F(PathTools, UndoAndRedoTakeTheRecordedPoseAlong)
{
    layOutTriangles();
    // Puts the cube at 5 before the undo. What is undone is the last command of the layout, the
    // move of triangle 1 from 5 to 9.
    m_Scene->setFocus(&triangle(0));
    UndoRedoManager::undo();
    EXPECT_EQ(triangle(1).getCenter()[2], 5);
    EXPECT_EQ(recordedHeight(1), 5);
    EXPECT_EQ(heightOf("cube"), 5);
    UndoRedoManager::redo();
    EXPECT_EQ(triangle(1).getCenter()[2], 9);
    EXPECT_EQ(recordedHeight(1), 9);
    // The first triangle took no part in that move, so its record must survive undo and redo
    // unchanged.
    EXPECT_EQ(recordedHeight(0), 5);
}

// Each case starts with the cube at 9 and records of 5 and 9, and moves the selection up by 2. The
// cube must reach 11 and not 13, even when two selected elements would both carry it.
TEST_F(PathTools, ASelectionMovesTheModelOnceAndOnlyItsOwnTrianglesRecord)
{
    layOutTriangles();
    const struct
    {
        QStringList selected;
        // Moving models alone leaves the records as they are. A moved triangle updates its own
        // record, and the order of selection makes no difference.
        std::array<double, 3> cubeAndRecorded;
    } cases[] = {{{"cube", "sheet"}, {11, 5, 9}},
                 {{"SceneTriangle", "SceneTriangle_1"}, {11, 7, 11}},
                 {{"SceneTriangle_1", "cube"}, {11, 5, 11}},
                 {{"cube", "SceneTriangle_1"}, {11, 5, 11}}};
    const auto heights = [&] { return std::array{heightOf("cube"), recordedHeight(0), recordedHeight(1)}; };
    for (const auto& [selected, expected] : cases) {
        SCOPED_TRACE(selected.join(' ').toStdString());
        select(selected);
        runAll({"translate(MultipleElementsSelection,0,0,2,0)"});
        EXPECT_EQ(heights(), expected);
        // The selection ends before the undo, which then brings the start values back for the next
        // case.
        select({});
        UndoRedoManager::undo();
        EXPECT_THAT(heights(), ElementsAre(9, 5, 9));
    }
}

// Three points picked on one model allow a triangle. With one of them on another model, the entry
// stays disabled until both models are in a group.
TEST_F(PathTools, ATriangleOfAGroupMovesAndRestoresAllItsModels)
{
    runAll({"translate(cube,0,0,5,1)"});
    pick("cube", {0, 0, 1});
    pick("cube", {1, 0, 1});
    pick("cube", {0, 1, 1});
    EXPECT_SOON(actionOf("addscenetriangle")->isEnabled(), true);
    m_Scene->removeSelectedPoint(2u);
    pick("sheet", {0, 3, 0});
    EXPECT_SOON(actionOf("addscenetriangle")->isEnabled(), false);

    select({"cube", "sheet"});
    run("addtrajectorygroup");
    for (const std::size_t n : {0, 1}) {
        const QStringList commands = trigger("addscenetriangle");
        // The first round uses up the picked points, each time at index 0 because the rest move
        // up. The second round finds none and repeats the last triangle.
        EXPECT_EQ(commands.count("removeselectedpoint(0)"), n == 0 ? 3 : 0) << "so that a macro has none left";
        EXPECT_EQ(commands.filter("addscenetriangle").size(), 1);
        // The cube stands at 5 and the sheet at -50, so the picked (0, 0, 1), (1, 0, 1) and (0, 3,
        // 0) give heights of 6, 6 and -50.
        EXPECT_THAT(valuesOf(triangle(n).getMeasuredPoints()), isNear({0, 0, 6, 1, 1, 0, 6, 1, 0, 3, -50, 1}));
    }
    EXPECT_EQ(trianglePath()->getParentSceneElement(), find("TrajectoryGroup"));
    const double groupHeight = heightOf("TrajectoryGroup");
    // One move of 4 lifts both members, the cube from 5 to 9 and the sheet from -50 to -46.
    // Focusing the other triangle then takes them and the group itself back.
    runAll({"translate(SceneTriangle_1,0,0,4,0)"});
    EXPECT_NEAR(heightOf("cube"), 9, Exact);
    EXPECT_NEAR(recordedHeight(1, "sheet"), -46, Exact);
    m_Scene->setFocus(&triangle(0));
    EXPECT_EQ(heightOf("sheet"), -50);
    EXPECT_NEAR(heightOf("TrajectoryGroup"), groupHeight, Exact);
}

TEST_F(PathTools, CornersLieOnPickedPointsAtEveryScale)
{
    // Without the sheet the scene is no longer held at a scale of 1, so this covers scaling and
    // measure together.
    m_Scene->removeElement(find("sheet").get());
    m_Scene->setMeasuring(2.5);
    // Comma, blank and brackets also have a meaning in the text of a command, so the name must get
    // through it unharmed.
    find("cube")->setName("a cube, (turned)");
    find("a cube, (turned)")->rotate(1, 2, 3, 0.7);
    find("a cube, (turned)")->translate(3, 4, 5);
    std::vector<double> picked;
    for (const Vector4& local : {Vector4(0, 0, 1, 1), Vector4(1, 0, 1, 1), Vector4(0, 1, -1, 1)}) {
        pick("a cube, (turned)", {local[0], local[1], local[2]});
        const Vector4 point = find("a cube, (turned)")->getCompleteTransformMatrix() * local;
        picked.insert(picked.end(), point.data(), point.data() + 4);
    }
    trigger("addscenetriangle");
    EXPECT_THAT(m_Scene->getSelectedPoints(), IsEmpty());
    EXPECT_THAT(valuesOf(triangle(0).getTransformedPoints()), isNear(picked, 1e-3));
    // No picked points are left, so this repeats the last triangle, in the same place since the
    // model has not moved.
    trigger("addscenetriangle");
    EXPECT_THAT(valuesOf(triangle(1).getTransformedPoints()), isNear(picked, 1e-3));
    EXPECT_TRUE(triangle(1).isFocused());
}

TEST_F(PathTools, TheEntryTakesTheTriangleOfThePresentStep)
{
    layOutTriangles();
    // The columns are the corners (0, 0, 0), (7, 0, 0) and (0, 7, 0); the last row holds their
    // homogeneous 1.
    ResultTriangle step;
    step(0, 1) = step(1, 2) = 7;
    step(3, 0) = step(3, 1) = step(3, 2) = 1;
    const Poses poses{{find("cube"), {}}};
    AdvancedTrajectoryInfo& result = *m_Results.getAdvancedTrajectoryInfo();
    result.setTrianglesAndMatrices({step, step, step}, {poses, poses, poses}, {}, {false, false, true});
    // Taking the step also puts the cube into its pose, the identity. The triangle of the result
    // is then seen relative to the cube: after a move of 2 the entry gives it at height 2.
    result.setPosition(1);
    EXPECT_THAT(trigger("addscenetriangle"), ElementsAre("addscenetriangle(0,0,0,7,0,0,0,7,0,cube)"));
    runAll({"translate(cube,0,0,2,0)"});
    EXPECT_THAT(trigger("addscenetriangle"), ElementsAre("addscenetriangle(0,0,2,7,0,2,0,7,2,cube)"));
    // This step is flagged as proper motion, and the entry then adds nothing and says why.
    result.setPosition(2);
    EXPECT_THAT(trigger("addscenetriangle"), IsEmpty());
    EXPECT_THAT(takeConsole(), HasSubstr("Elements were moved by proper motion in this timestep (2) - abort."));
}

// The copied triangle was recorded with the cube at the old place. Undoing that place and applying
// the present one carries its corners to where the cube is now.
TEST_F(PathTools, ACopiedTriangleIsWhereTheModelHasBeenPutSince)
{
    layOutTriangles();
    const SceneTriangle::Corners before = triangle(1).getTransformedPoints();
    const Matrix4 place = find("cube")->getTransformMatrix();
    runAll({"translate(cube,5,-1,12,1)", "rotate(cube,1,2,3,40,1,0)"});
    trigger("addscenetriangle");
    EXPECT_THAT(valuesOf(triangle(2).getTransformedPoints()),
                isNear(valuesOf(find("cube")->getTransformMatrix() * place.getInverse() * before)));
}

// The path already belongs to the cube, so the sheet is refused. The fourth case is readable as
// numbers, but the square of 1e300 overflows a double. In each case the number of elements shows
// that not even an empty path was left behind.
TEST_F(PathTools, RefusedTrianglesChangeNothing)
{
    layOutTriangles();
    const std::size_t count = m_Scene->getElementList().size();
    const std::pair<const char*, const char*> cases[] = {
        {"(0,0,0,1,0,0,0,1,0,sheet)", "Invalid element. All triangles must have the same parent!"},
        {"(0,0,0,1,0,0,0,1,0,SceneTriangle)", "'SceneTriangle' not found or is not a model/group!"},
        {"(0,0,0,1,0,0,0,1,0,none)", "'none' not found or is not a model/group!"},
        {"(0,0,0,1e300,0,0,0,1e300,0,cube)", "Parameter failure"},
        {"(SceneTriangle)", "Invalid parameterset specified!"}};
    for (const auto& [arguments, message] : cases) {
        run(QString("addscenetriangle") + arguments);
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_EQ(m_Scene->getElementList().size(), count);
    }
}

TEST_F(PathTools, TheLimitsAreTestedAfterEveryChange)
{
    layOutTriangles();
    const auto fulfilled = [&] {
        return std::pair(triangle(0).areConstraintsFulfilled(), triangle(1).areConstraintsFulfilled());
    };
    // The triangles are 4 apart, which is more than 2.5. The first is the reference from which the
    // distance is taken.
    trianglePath()->setRadiusOne(2.5);
    EXPECT_THAT(fulfilled(), Pair(true, false));
    m_Scene->setMeasuring(0.5);
    EXPECT_THAT(fulfilled(), Pair(true, true)) << "4 in the scene are now 2 for the user";
    // The values are the new place of the centre, not a step. From 5 to 10.5 is 5.5 in the scene
    // and 2.75 for the user, which is too far.
    triangle(1).translate(1.5, 0, 10.5);
    EXPECT_THAT(fulfilled(), Pair(true, false));
    // Moving the reference must test the other triangle again: 4.5 in the scene are 2.25 for the
    // user and within the limit.
    triangle(0).translate(1.5, 0, 6);
    EXPECT_THAT(fulfilled(), Pair(true, true));

    // A turn of 0.5 radians is about 28.6 degrees and so beyond the limit of 20, while the
    // distance still fits.
    triangle(1).rotate(1, 0, 0, 0.5);
    trianglePath()->setApexFrom(20);
    trianglePath()->setApexTo(20);
    EXPECT_THAT(fulfilled(), Pair(true, false));
    // The turned triangle is now the reference and the former first one fails against it. After
    // that one is gone, the reference alone fulfils the limits.
    trianglePath()->reorderChilds({&triangle(1)});
    EXPECT_THAT(fulfilled(), Pair(true, false));
    m_Scene->removeElement(&triangle(0));
    EXPECT_TRUE(triangle(0).areConstraintsFulfilled());
}

// The sliders count in hundredths, so 1234 stands for 12.34. The value of 12.345 is finer than
// that and shows whether the panel rounds what nobody has edited.
TEST_F(PathTools, ThePanelEditsTheLimitsAndBearsTheEndOfItsPath)
{
    layOutTriangles();
    trianglePath()->setApexTo(12.345);
    const QPointer<QWidget> panel = trianglePath()->getCustomGUI();
    const auto sliders = panel->findChildren<QSlider*>();
    const auto numbers = panel->findChildren<QDoubleSpinBox*>();
    auto* const isVisible = panel->findChild<QCheckBox*>();
    // Both radii are still zero, so there is no sphere to show. The click further down works
    // because a radius has been set by then.
    EXPECT_FALSE(isVisible->isEnabled());

    sliders[1]->setValue(1234);
    EXPECT_EQ(trianglePath()->getRadiusTwo(), 12.34);
    EXPECT_EQ(sliders[1]->value(), 1234);
    zeb::test::type(numbers[2], "180");
    EXPECT_EQ(trianglePath()->getApexFrom(), 180);
    EXPECT_EQ(sliders[2]->value(), 18000);
    isVisible->click();
    EXPECT_FALSE(trianglePath()->isRadiusVisible());

    runAll({"measuresystem(0)"});
    // 12.34 mm divided by 25.4 are 0.485827 inch. Only the display changes; path and slider keep
    // to millimetres, so typing 2 gives 50.8 and 5080.
    EXPECT_SOON(numbers[1]->text(), "0.485827 inch");
    EXPECT_EQ(trianglePath()->getRadiusTwo(), 12.34) << "a look changes nothing";
    zeb::test::type(numbers[1], "2");
    EXPECT_EQ(trianglePath()->getRadiusTwo(), 50.8);
    EXPECT_EQ(sliders[1]->value(), 5080);
    runAll({"measuresystem(1)"});
    EXPECT_SOON(numbers[1]->text(), "50.80 mm");
    emit panel->findChild<zeb::gui::QColorFrame*>()->colorSelected(Qt::green, nullptr);
    EXPECT_EQ(trianglePath()->getRadiusColor(), Qt::green);

    // A change from outside reaches the panel a little later. If updating its controls were taken
    // for an edit, 12.345 would come back rounded.
    trianglePath()->setRadiusOne(3);
    EXPECT_SOON(sliders[0]->value(), 300);
    EXPECT_EQ(trianglePath()->getApexTo(), 12.345) << "the panel writes nothing back";

    // Weak handles show whether anything still holds the elements. Removing the cube takes its
    // path along, and the open panel must go with it and not keep it alive.
    const SceneElement::WeakHandle cube = find("cube")->getWeakHandle();
    const SceneElement::WeakHandle first = triangle(0).getWeakHandle();
    run("removesceneelement(cube)");
    EXPECT_SOON(panel.isNull(), true);
    EXPECT_FALSE(cube.lock());
    EXPECT_FALSE(first.lock());
}

// The sheet's diagonal is 100 and leaves the scale at 1. The large model's is 500 and brings it to
// 0.2, so the recorded poses and corners must be rescaled with the scene.
TEST_F(PathTools, TrianglesKeepToTheirModelsWhenOthersComeAndGo)
{
    layOutTriangles();
    zeb::test::writeFile(path("large.ply"), zeb::test::makePly({"0 0 700", "300 0 700", "300 400 700"}, {"3 0 1 2"}));
    const std::vector<double> corners = valuesOf(triangle(1).getMeasuredPoints());
    const auto expectAllInPlace = [&](double scale) {
        EXPECT_DOUBLE_EQ(m_Scene->getGlobalScalingFactor(), scale);
        EXPECT_THAT(valuesOf(triangle(1).getMeasuredPoints()), isNear(corners));
        for (const auto& [n, height] : {std::pair{0, 5}, {1, 9}}) {
            m_Scene->setFocus(&triangle(n));
            EXPECT_NEAR(heightOf("cube"), height, Exact);
            EXPECT_NEAR(heightOf("sheet"), -50, Exact);
        }
    };
    runAll({"loadmodel(" + path("large.ply") + ",1,inplace)"});
    expectAllInPlace(0.2);
    // Focusing both triangles has not moved it, since they were made before it came.
    EXPECT_NEAR(heightOf("large"), 700, Exact) << "no triangle knows it yet";

    // A start adds the newcomer to the records, which then hold sheet, cube and large. Removing it
    // must drop its entry, or the record would keep the model alive.
    EXPECT_FALSE(startAdvanced().isEmpty());
    EXPECT_EQ(triangle(0).getElementMatrices().size(), 3u);
    const SceneElement::WeakHandle large = find("large")->getWeakHandle();
    runAll({"removesceneelement(large)"});
    expectAllInPlace(1);
    EXPECT_EQ(triangle(0).getElementMatrices().size(), 2u);
    EXPECT_FALSE(large.lock());
}

TEST_F(PathTools, PathsComeBackFromTheProject)
{
    run("addscenepathpoint(1,2,3)");
    run("addscenepathpoint(4,5,6)");
    // The stored order must be that of the path and not that of creation, so the second point is
    // put first.
    find("ScenePath")->reorderChilds({find("ScenePathPoint_1")});
    find("ScenePath")->setVisible(false);
    layOutTriangles();
    run("addscenetriangle(0.1,0.2,5,3,1,7,0,3,4,cube)");
    trianglePath()->setRadiusOne(2.5);
    trianglePath()->setApexFrom(12.5);
    trianglePath()->setRadiusColor({1, 2, 3});
    const std::vector<double> corners = valuesOf(triangle(2).getTransformedPoints());
    ASSERT_TRUE(save("a.zebproject"));
    clear();
    EXPECT_SOON(actionOf("addscenetriangle")->isEnabled(), false);

    ASSERT_TRUE(load("a.zebproject"));
    ASSERT_TRUE(save("b.zebproject"));
    // Saving what was loaded must give the same text, which covers the values that are not checked
    // singly below.
    EXPECT_EQ(readEntry(path("b.zebproject"), "scenetree.xml").toStdString(),
              readEntry(path("a.zebproject"), "scenetree.xml").toStdString());
    EXPECT_EQ(find("ScenePath")->getChilds().front()->getCenter(), Vector4(4, 5, 6, 1));
    EXPECT_FALSE(find("ScenePath")->isVisible());
    EXPECT_EQ(toXml(*trianglePath()),
              R"(<visible>1</visible><scenetrianglepath radiusone="2.5" radiustwo="0" apexfrom="12.5" apexto="0"/>)"
              R"(<radiusVisible>1</radiusVisible><radiusColor r="1" g="2" b="3"/>)");
    EXPECT_THAT(valuesOf(triangle(2).getTransformedPoints()), isNear(corners));
    // The result of the limits has to be there after loading without any change that would trigger
    // the test: 4 apart is beyond 2.5.
    EXPECT_FALSE(triangle(1).areConstraintsFulfilled());
    EXPECT_SOON(actionOf("addscenetriangle")->isEnabled(), true);
    m_Scene->setFocus(&triangle(0));
    EXPECT_EQ(heightOf("cube"), 5);
    // The link between triangle and model must work again too, beyond the stored numbers.
    runAll({"translate(SceneTriangle,0,0,1,0)"});
    EXPECT_EQ(heightOf("cube"), 6);
}

TEST_F(PathTools, DamagedValuesAreSkippedOrReadAsZero)
{
    // Corner 1 keeps its 2 and 1, while nan and the overflowing 1e999 become 0. Corners 3 and -1
    // and the entries in column 4 and row -1 lie outside and are skipped. What remains of the
    // matrix is the identity with a 7 for the height.
    const auto read = fromXml<SceneTriangle>(
        R"(<points><point idx="1" x="nan" y="1e999" z="2" h="1"/><point idx="3" x="9"/><point idx="-1" x="9"/></points>)"
        R"(<boundingspherediameter>inf</boundingspherediameter><assignedtransform><entry col="4" row="0">9</entry>)"
        R"(<entry col="0" row="-1">9</entry><entry col="3" row="2">7</entry><entry col="0" row="1">inf</entry>)"
        R"(<entry col="0" row="0">1</entry><entry col="1" row="1">1</entry><entry col="2" row="2">1</entry>)"
        R"(<entry col="3" row="3">1</entry></assignedtransform>)");
    EXPECT_THAT(valuesOf(read->getTransformedPoints()), ElementsAre(0, 0, 0, 0, 0, 0, 2, 1, 0, 0, 0, 0));
    EXPECT_EQ(read->getBoundingSphereDiameter(), 0);
    EXPECT_EQ(read->getAssignedTransform(), Matrix4::createTranslation(0, 0, 7));

    const auto limits =
        fromXml<SceneTrianglePath>(R"(<scenetrianglepath radiusone="inf" radiustwo="x" apexto="nan"/>)");
    EXPECT_THAT(limits->getSceneLimits(), Each(0));

    // The triangle refers to a model that is not there yet. Its handle is dropped at once, so the
    // arrival of the model must not reach for it.
    fromXml<SceneTriangle>(R"(<elementmatrices><elementmatrix referencename="late"/></elementmatrices>)");
    EXPECT_TRUE(addModel("late")) << "comes when the triangle that waited for it is gone";
}

// Such a triangle brings one assigned transform instead of a pose for each model. Once the project
// is loaded, that transform turns into a recorded pose and is cleared.
TEST_F(PathTools, AnOldTriangleGetsThePoseOfItsModel)
{
    QString entries;
    for (const auto& [column, row, value] : {std::array{0, 0, 1}, {1, 1, 1}, {2, 2, 1}, {3, 3, 1}, {3, 2, 7}})
        entries += QString(R"(<entry col="%1" row="%2">%3</entry>)").arg(column).arg(row).arg(value);
    // Creates the path to which the old triangle is then added.
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    const auto old = fromXml<SceneTriangle>("<name>Old</name><assignedtransform>" + entries + "</assignedtransform>");
    trianglePath()->addChild(old.get(), true);
    m_Scene->addElement(old.get());
    const QString file = path("old.zebproject");
    fire(zeb::events::PROJECT_LOADED, &file);
    EXPECT_FALSE(old->getAssignedTransform());
    m_Scene->setFocus(old.get());
    EXPECT_EQ(heightOf("cube"), 7);
}

TEST_F(PathTools, AfterAnUpgradeAllStandToEachOtherAsBefore)
{
    m_Scene->setScaleMode(Scene::SCALE_SMALLEST);
    layOutTriangles();
    const std::vector<double> corners = valuesOf(triangle(1).getMeasuredPoints());
    run("upgradescene");
    // Recorded heights are in scene lengths, so the numbers below hold only at a scale of 1.
    ASSERT_EQ(m_Scene->getGlobalScalingFactor(), 1);
    EXPECT_THAT(valuesOf(triangle(1).getMeasuredPoints()), isNear(corners));
    EXPECT_NEAR(heightOf("cube"), 9, Exact);
    EXPECT_NEAR(recordedHeight(0), 5, Exact);
    EXPECT_NEAR(recordedHeight(1), 9, Exact);
}

TEST_F(PathTools, ASimpleStartGoesFromTheFirstPointAndEndsWithItsResult)
{
    m_Scene->setMeasuring(2);
    find("cube")->setName("a, cube");
    run("addscenepathpoint(0,0,5)");
    run("addscenepathpoint(4,0,5)");
    // Away from the path, to show that the run begins at the first point and that undo returns to
    // this place.
    find("a, cube")->translate(9, 9, 9);
    auto* const collision = zeb::collision::Handler::getInstance();
    collision->setCollisionActivation(true);
    zeb::test::UserCommands commands;
    ASSERT_TRUE(run(R"(starttrajectory("a, cube",2))"));
    std::vector<double> xs;
    for (const Vector4& point : m_Results.getTrajectoryInfo()->getPoints())
        xs.push_back(point[0]);
    EXPECT_THAT(xs, isNear({0, 1, 2, 3, 4}));
    // The start takes several steps, but the user gets a single savepoint, so one undo is enough.
    EXPECT_EQ(countSavepoints(), 1u);
    EXPECT_THAT(commands.take(), IsEmpty()) << "a macro has the outer command alone";
    // Collision detection was on before the start and must be on afterwards, whatever the run does
    // with it.
    EXPECT_TRUE(collision->getCollisionActivation());
    collision->setCollisionActivation(false);
    run("undo");
    EXPECT_EQ(find("a, cube")->getCenter(), Vector4(9, 9, 9, 1));
}

// The conditions are set up one after another, so each call meets the next reason for a refusal.
// The order matters, as later calls build on the elements and settings of earlier ones.
TEST_F(PathTools, ARefusedStartChangesNothing)
{
    // A plain element that answers with the type name of a reference plane, which is enough for
    // the check at the start.
    struct ReferencePlane : PlainElement
    {
        QString getTypeName() const override { return "SceneReferencePlane"; }
    };
    // Without an element it tries the advanced start. Old messages are dropped first, and
    // afterwards there may be neither a savepoint nor a moved cube.
    const auto expectRefusal = [&](const char* element, const char* message) {
        takeConsole();
        element ? startTrajectory(find(element).get(), 1) : startAdvancedTrajectory(1);
        EXPECT_THAT(takeConsole(), HasSubstr(message));
        EXPECT_EQ(countSavepoints(), 0u);
        EXPECT_EQ(heightOf("cube"), 0);
    };
    expectRefusal("cube", "ScenePath not found!");
    expectRefusal(nullptr, "SceneTrianglePath not found!");
    // One point and one triangle: the path exists but leads nowhere.
    run("addscenepathpoint(0,0,5)");
    run("addscenetriangle(0,0,5,3,0,5,0,3,5,cube)");
    expectRefusal("cube", "No path defined");
    expectRefusal(nullptr, "No path defined");

    select({"sheet"});
    run("addtrajectorygroup");
    expectRefusal("sheet", "The selected element is part of trajectory group 'TrajectoryGroup' - abort!");
    find("TrajectoryGroup")->addChild(new ReferencePlane, true);
    expectRefusal("TrajectoryGroup", "A referenceplane could not be a direct child of the moving element!");
    expectRefusal(nullptr, "A referenceplane could not be a direct child of a group in advanced trajectory!");
    // The cube is outside the group, so the plane in there does not concern its simple start.
    expectRefusal("cube", "No path defined");
    setProjectSetting("settings/allowpropermotion", true);
    expectRefusal("cube", "while proper motion is actived in simple trajectory mode!");

    const ElementHandle sheet = find("sheet");
    const SceneElement::List placed{find("TrajectoryGroup"), sheet};
    const Poses home = getPoses(placed);
    sheet->translate(0, 0, 1);
    // A result whose second step has displaced the sheet, which now stands in that displaced pose.
    // From here on a start that is otherwise allowed leads to a question.
    m_Results.getTrajectoryInfo()->setPointsAndMatricies({{}, {}}, {home, getPoses(placed)}, {}, {false, true});
    expectRefusal("cube", "is actived");
    setProjectSetting("settings/allowpropermotion", false);
    // Two points in the same place make a path of length zero.
    run("addscenepathpoint(0,0,5)");
    expectRefusal("cube", "Path is to short - aborting!");
    run("addscenepathpoint(4,0,5)");
    EXPECT_EQ(zeb::test::answerBox(QMessageBox::No, [&] { startTrajectory(find("cube").get(), 1); }),
              "The proper motion has not been reverted. Do you you really want to start trajectory?")
        << "only before a start that is not refused";
    EXPECT_EQ(takeConsole(), "");
    EXPECT_EQ(countSavepoints(), 0u);
    // With the sheet back in its first pose the displacement is reverted, so the next call is
    // refused for the group and not held up by the question.
    takePoses(home);
    run("addchild(TrajectoryGroup,[cube])");
    expectRefusal(nullptr, "The selected element is part of trajectory group 'TrajectoryGroup' - abort!");
}

// The sheet stands displaced as in the test before, but with these settings the start must go
// ahead unasked. No box is answered here; the five points show that the run took place.
TEST_F(PathTools, AStartDoesNotAskForDisplacementsThatAddUp)
{
    select({"sheet"});
    runAll({"addtrajectorygroup", "addscenepathpoint(0,0,5)", "addscenepathpoint(4,0,5)"});
    const SceneElement::List placed{find("TrajectoryGroup"), find("sheet")};
    const Poses home = getPoses(placed);
    find("sheet")->translate(0, 0, 1);
    m_Results.getTrajectoryInfo()->setPointsAndMatricies({{}, {}}, {home, getPoses(placed)}, {}, {false, true});
    run("setpropermotionsettings(1,1,1,0)");
    startTrajectory(find("cube").get(), 1);
    waitForCommands();
    EXPECT_EQ(m_Results.getTrajectoryInfo()->getPoints().size(), 5u);
}

TEST_F(PathTools, AnAdvancedStartBeginsAtTheFirstTriangleUnlessTheUserChoseAPose)
{
    layOutTriangles();
    trianglePath()->setApexFrom(90);
    // The second start is queued and comes up while the first is being handled. It must add
    // neither a command nor a savepoint.
    QMetaObject::invokeMethod(
        qApp, [] { startAdvancedTrajectory(1); }, Qt::QueuedConnection); // a double click
    // The corners of both triangles follow in order, at heights 5 and 9. The limit of 90 degrees
    // is passed in radians.
    EXPECT_EQ(startAdvanced(),
              "starttriangletrajectory(cube,1,[0,0,5,3,0,5,0,3,5,0,0,9,3,0,9,0,3,9],0,0,1.5707963267948966,0)");
    EXPECT_THAT(heightsOfSteps(), isNear({5, 6, 7, 8, 9}));
    EXPECT_EQ(countSavepoints(), 1u);
    // The cube is at 7 because of the result, not because the user put it there, so the next run
    // starts from the first triangle again. Undo returns to 7.
    m_Results.getAdvancedTrajectoryInfo()->setPosition(2);
    const QString command = startAdvanced();
    EXPECT_THAT(heightsOfSteps(), isNear({5, 6, 7, 8, 9}));
    run("undo");
    EXPECT_NEAR(heightOf("cube"), 7, Exact);
    run(command);
    EXPECT_THAT(heightsOfSteps(), isNear({5, 6, 7, 8, 9})) << "as a macro has it";
    run("undo");
    EXPECT_NEAR(heightOf("cube"), 7, Exact);

    // Here the user has placed the cube, so the run begins at 20 and covers the same way of 4 from
    // there.
    runAll({"translate(cube,0,0,20,1)"});
    startAdvanced();
    EXPECT_THAT(heightsOfSteps(), isNear({20, 21, 22, 23, 24}));
}

// Heights of 5, 6 and 7 are 0, 1 and 2 from the start. The next would be 3 and beyond 2.5, so the
// run stops there, under both scales and measures.
TEST_F(PathTools, TheRunEndsWhereTheColourChanges)
{
    for (const auto& [mode, measuring] : {std::pair(Scene::SCALE_LARGEST, 1.0), {Scene::SCALE_SMALLEST, 0.25}}) {
        m_Scene->setScaleMode(mode);
        m_Scene->setMeasuring(measuring);
        runAll({"translate(sheet,0,0,-50,1)"});
        layOutTriangles();
        trianglePath()->setRadiusOne(2.5);
        EXPECT_FALSE(triangle(1).areConstraintsFulfilled());
        startAdvanced();
        EXPECT_THAT(heightsOfSteps(), isNear({5, 6, 7}));
        // With the path gone, the next round's triangles get the names that layOutTriangles
        // addresses.
        m_Scene->removeElement(trianglePath().get());
    }
}
