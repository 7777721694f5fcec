/*
 * Exercises a group that binds models so that they move, turn, scale and look as one, through
 * commands, the mouse, its panel and stored projects. The group stands in the middle of its
 * members, and a turn is kept in the members' matrices alone, so the tests compare the places of
 * both. Each member also has a record with radius and stepping, which has to survive moves below
 * other elements as well as storing. SetUp binds cube and twin, and the tests change this pair
 * from there.
 */
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/tests/panelfixture.h"

#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_history/historyhandler.h"
#include "module_scene/tests/mouse.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/view/scenepanel.h"

#include <QCheckBox>
#include <QDoubleSpinBox>
#include <QGroupBox>
#include <QTest>
#include <QXmlStreamReader>

namespace zeb::trajectory::panelfixture {

namespace {

using testing::HasSubstr;
using zeb::scene::SceneVCGModel;
using zeb::scene::trajectory::SceneTrajectoryGroup;

/// "cube" at the origin and "twin" at x = 10 are bound; their group stands between them.
class Group : public PanelTest
{
protected:
    void SetUp() override
    {
        PanelTest::SetUp();
        addBlock(*m_Scene, "twin", 2, 2, 2)->setTransformMatrix(Matrix4::createTranslation(10, 0, 0));
        runAll({"selectsceneelements([cube,twin])", "addtrajectorygroup"});
    }

    // Looked up anew on each call, since loading a project replaces the elements and a kept
    // reference would dangle. The cast throws if the element has another type.
    SceneTrajectoryGroup& group() const { return dynamic_cast<SceneTrajectoryGroup&>(*find("TrajectoryGroup")); }
    SceneVCGModel& model(const QString& name) const { return dynamic_cast<SceneVCGModel&>(*find(name)); }
    template <class Widget>
    QList<Widget*> inPanel() const
    {
        return group().getCustomGUI()->findChildren<Widget*>();
    }
    QStringList getTitles() const
    {
        QStringList titles;
        for (const QGroupBox* box : inPanel<QGroupBox>())
            titles << box->title();
        return titles;
    }
    // Puts the reader on the outermost element before it calls loadFrom, as a reader that has just
    // been made stands before it.
    void read(const QString& xml, SceneTrajectoryGroup& into) const
    {
        QXmlStreamReader reader(xml);
        std::atomic<bool> abort{false};
        reader.readNextStartElement();
        into.loadFrom(&reader, nullptr, m_Scene.get(), abort);
    }
};

TEST_F(Group, TakesTheSelectionAndIsStoredWithDefaults)
{
    EXPECT_EQ(namesOf(group().getChilds()), (std::vector<QString>{"cube", "twin"}));
    EXPECT_EQ(m_Scene->getFocusedNode(), find("TrajectoryGroup"));
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear({5, 0, 0}));
    // The centres are 10 apart, and each block reaches 1 beyond its centre, which makes 12.
    EXPECT_DOUBLE_EQ(group().getBoundingBox(true).getSize()[0], 12);

    ASSERT_TRUE(save("a.zebproject"));
    const std::string tree = readEntry(path("a.zebproject"), "scenetree.xml").toStdString();
    EXPECT_THAT(tree, HasSubstr("type=\"Trajectorygroup\""));
    // The defaults are the float values 0.2 and 0.05 widened to double, hence the digits at the
    // end.
    for (const std::string name : {"cube", "twin"})
        EXPECT_THAT(tree, HasSubstr("<propermotion ref=\"" + name +
                                    "\" radius=\"0.2000000029802322\" stepping=\"0.05000000074505806\"/>"));

    const auto countSavepoints = [] { return zeb::history::HistoryHandler::getInstance()->getSavepoints().size(); };
    // A group cannot be a member, so this one stays empty, and the models move as before.
    runAll({"createsavepoint(S,[positions])", "addtrajectorygroup"});
    EXPECT_EQ(m_Scene->getSceneElementsOfType(SceneTrajectoryGroup::TypeName).size(), 2u);
    EXPECT_TRUE(m_Scene->getFocusedNode()->getChilds().empty());
    EXPECT_EQ(countSavepoints(), 1u);
    // The cube leaves the first group for the new one, so the models no longer move as they did
    // when the positions were saved, and the savepoint goes.
    runAll({"selectsceneelements([cube])", "addtrajectorygroup"});
    EXPECT_EQ(countSavepoints(), 0u);
}

TEST_F(Group, MovesAndTurnsAsOneWithUndo)
{
    runAll({"translate(TrajectoryGroup,0,0,3,0)", "rotate(TrajectoryGroup,0,0,1,90,1,0)"});
    // About the middle at (5,0,3) the cube has the offset (-5,0), which the turn of 90 degrees
    // takes to (0,5). The twin goes the opposite way.
    EXPECT_THAT(placeOf("cube"), areNear({5, 5, 3}));
    EXPECT_THAT(placeOf("twin"), areNear({5, -5, 3}));
    EXPECT_EQ(group().getTransformMatrix()(0, 0), 1) << "the turn stays in the members alone";

    runAll({"undo"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 3}));
    EXPECT_NEAR(group().getBoundingBox(true).getSize()[0], 12, 1e-9);
    runAll({"undo", "redo"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 3}));

    zeb::scene::ElementMover mouse;
    mouse.begin(find("TrajectoryGroup"));
    mouse.takeHold(zeb::scene::Camera(), {400, 394 * std::tan(M_PI / 8)}); // at z = 3 a pixel is as long as a unit
    // Pixels count downwards, so a shift of -2 raises y by 2.
    mouse.shift({1, -2}, false);
    mouse.end();
    EXPECT_THAT(placeOf("cube"), areNear({1, 2, 3}));
    EXPECT_THAT(placeOf("twin"), areNear({11, 2, 3}));

    runAll({"translate(twin,4,0,0,0)"});
    // With the twin at x = 15 and the cube at 1, the middle moves from 6 to 8.
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear({8, 2, 3}));
    runAll({"undo"});
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear({6, 2, 3}));
    EXPECT_THAT(takeConsole(), testing::Not(HasSubstr("start")));
}

// An undo step touches the models that were moved at that time. The sheet joined afterwards, so
// neither undo nor redo may shift it.
TEST_F(Group, UndoAndRedoLeaveAModelThatHasJoinedSince)
{
    runAll({"translate(TrajectoryGroup,0,0,3,0)", "addchild(TrajectoryGroup,[sheet])"});
    const std::vector<double> joined = placeOf("sheet");
    runAll({"undo"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 0}));
    EXPECT_EQ(placeOf("sheet"), joined);
    runAll({"redo"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 3}));
    EXPECT_EQ(placeOf("sheet"), joined);
}

// Hangs the twin below a light, and the light below a plane inside the group. The twin has to stay
// a member with its radius of 0.7 at each stage.
TEST_F(Group, KeepsAMemberThatHangsBelowAPlaneOrALightInIt)
{
    ASSERT_TRUE(group().setRadius(*find("twin"), 0.7));
    runAll({"addclippingplane", "addlightsource", "addchild(TrajectoryGroup,[ClippingPlane,Lightsource])",
            "addchild(Lightsource,[twin])", "addchild(ClippingPlane,[Lightsource])"});
    EXPECT_EQ(group().findProperMotion(*find("twin"))->radius, 0.7);
    // The plane and the light are no models, so they neither count here nor shift the middle of
    // the group.
    EXPECT_EQ(group().getVCGModelPartSet()->size(), 2u);
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear({5, 0, 0}));

    const auto expectTogether = [this](double z) {
        EXPECT_THAT(placeOf("cube"), areNear({0, 0, z}));
        EXPECT_THAT(placeOf("twin"), areNear({10, 0, z}));
    };
    runAll({"translate(TrajectoryGroup,0,0,3,0)"});
    expectTogether(3);
    group().setTransformMatrix(Matrix4::createTranslation(5, 0, 4));
    expectTogether(4);
    // Goes back to z = 0 and not to 3, since setting the matrix directly has made no undo step of
    // its own.
    runAll({"undo"});
    expectTogether(0);

    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    EXPECT_EQ(group().findProperMotion(*find("twin"))->radius, 0.7);
    // Removing the light and the plane must leave the twin in the group, so both moves of 3 reach
    // it and add up to 6.
    runAll({"translate(TrajectoryGroup,0,0,3,0)", "removesceneelement(Lightsource)",
            "removesceneelement(ClippingPlane)", "translate(TrajectoryGroup,0,0,3,0)"});
    expectTogether(6);
    EXPECT_EQ(group().findProperMotion(*find("twin"))->radius, 0.7);
    EXPECT_THAT(takeConsole(), testing::Not(HasSubstr("start")));

    // The new light stands outside the group, so the twin leaves with it and its record goes. Once
    // the light joins the group, the twin is a member again.
    runAll({"addlightsource", "addchild(Lightsource,[twin])"});
    EXPECT_EQ(group().getProperMotionMap().size(), 1u);
    runAll({"addchild(TrajectoryGroup,[Lightsource])"});
    EXPECT_EQ(group().getProperMotionMap().size(), 2u);
    runAll({"addchild(Coordinatesystem,[Lightsource])", "translate(TrajectoryGroup,0,0,3,0)"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 6}));
    // With the twin gone the cube is the one model left, and the group stands where the cube is.
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear({0, 0, 9}));
}

// The cube is selected itself and also as a member. Each translation must move it by 1 and not by
// 2, whichever of the two is selected first.
TEST_F(Group, MovesAMemberOnceThatIsSelectedWithIt)
{
    runAll({"selectsceneelements([TrajectoryGroup,cube])", "translate(0,0,1,0)",
            "selectsceneelements([cube,TrajectoryGroup])", "translate(0,0,1,0)"});
    EXPECT_THAT(placeOf("cube"), areNear({0, 0, 2}));
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 2}));

    // The matrix is given column by column, with the shift (5,0,3) in the last four numbers. It
    // states the new place of the selection, so z becomes 3 and is not added to the 2 from before.
    runAll({"transform(MultipleElementsSelection,[0,1,0,0,-1,0,0,0,0,0,1,0,5,0,3,1])"});
    EXPECT_THAT(placeOf("cube"), areNear({5, -5, 3}));
    EXPECT_THAT(placeOf("twin"), areNear({5, 5, 3}));
    EXPECT_NEAR(group().getBoundingBox(true).getSize()[1], 12, 1e-9);
}

TEST_F(Group, RepeatsTheTurnsOfTheMouseFromAMacro)
{
    zeb::gui::ScenePanel panel(m_Scene, nullptr);
    runAll({"selectsceneelements([cube])", "selectsceneelements([TrajectoryGroup])"});
    auto* const recorder = zeb::main::Overseer::getCommandProcessor()->getMacroRecorder();
    recorder->start();
    // Shift is released after each drag, and the recorder has to hold one line for each of the two
    // turns.
    for (const QPoint way : {QPoint(3, 1), QPoint(-1, 4)}) {
        drag(panel, Qt::RightButton, way, Qt::ShiftModifier);
        QTest::keyRelease(&panel, Qt::Key_Shift);
    }
    EXPECT_SOON(recorder->getLines().size(), 2);
    recorder->stop();
    const std::vector<double> turned = placeOf("twin");
    // Makes sure that the mouse has moved something, as the replay below would otherwise prove
    // nothing.
    ASSERT_THAT(turned, testing::Not(areNear({10, 0, 0}, 0.1)));

    runAll({"undo", "undo"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 0}));
    runAll(recorder->getLines());
    EXPECT_THAT(placeOf("twin"), areNear(turned));
    runAll({"undo", "undo"});
    EXPECT_THAT(placeOf("twin"), areNear({10, 0, 0})) << "one step for each turn";
}

// Asks the group where a target would put its members, then really sets the target, and expects
// the same numbers from both ways.
TEST_F(Group, TriesThePlacesThatItsMembersThenTake)
{
    model("twin").setOriginPosition(11, 1, 0);
    // A scale of 0 has no inverse, so the places must come out right without one.
    model("cube").setTransformMatrix(Matrix4::createScaling(0));
    const Matrix4 target = Matrix4::createTranslation(1, 2, 3) * Matrix4::createRotation({0, 1, 0, 0}, 0.3);
    ElementMatrixMap tried;
    group().modifyToCompleteTransformMatrix(target, tried);
    group().setTransformMatrix(target);
    for (const QString name : {"TrajectoryGroup", "cube", "twin"})
        EXPECT_EQ(numbersOf(tried.at(find(name))), numbersOf(find(name)->getCompleteTransformMatrix()));
}

TEST_F(Group, FollowsTheScaleOfTheScene)
{
    addBlock(*m_Scene, "large", 120, 160, 0);
    // The large block halves the scale of the scene. Each of the two blocks is then 1 wide, while
    // their centres stay 10 apart, which makes 11.
    EXPECT_DOUBLE_EQ(group().getBoundingBox(true).getSize()[0], 11);

    m_Scene->setScaleMode(zeb::scene::Scene::SCALE_SMALLEST);
    // The ratio of the old scale, 0.5, to the new one, by which upgradescene has to change the
    // distances.
    const double factor = 0.5 / m_Scene->getGlobalScalingFactor();
    runAll({"upgradescene"});
    EXPECT_THAT(placeOf("twin"), areNear({10 * factor, 0, 0}));
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear({5 * factor, 0, 0}));

    // Not every mesh has its middle at its origin.
    m_Scene->addElement(new SceneVCGModel(makeMesh({{0, 0, 0}, {9, 0, 0}, {0, 9, 0}}, {{0, 1, 2}}), "corner"));
    runAll({"addchild(TrajectoryGroup,[corner])"});
    const double before = m_Scene->getGlobalScalingFactor();
    // Taken before the next block is added, so that the block is not among the elements whose
    // positions are rescaled.
    const auto others = m_Scene->getElementList();
    addBlock(*m_Scene, "larger", 300, 400, 0);
    zeb::scene::rescalePositions(others, m_Scene->getGlobalScalingFactor() / before);
    const std::vector<double> place = placeOf("TrajectoryGroup");
    // The group has been rescaled along with its members and stands in their middle already, so
    // fitting it again must not move it.
    group().refit();
    EXPECT_THAT(placeOf("TrajectoryGroup"), areNear(place));
}

TEST_F(Group, PassesOnTheLooksOfItsFirstModel)
{
    model("cube").setModelColor(Qt::red);
    // The looks are not shared until the box in the panel is checked.
    EXPECT_EQ(model("twin").getModelColor(), Qt::white);
    inPanel<QCheckBox>().front()->click();
    EXPECT_EQ(model("twin").getModelColor(), Qt::red);
    // Only the first model passes its looks on; a change to a later one stays there and is kept
    // through saving and loading.
    model("twin").setModelColor(Qt::green);
    EXPECT_EQ(model("cube").getModelColor(), Qt::red);

    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    EXPECT_EQ(model("twin").getModelColor(), Qt::green);
    model("cube").setModelColor(Qt::blue);
    EXPECT_EQ(model("twin").getModelColor(), Qt::blue);

    // With the cube gone the twin comes first, and its colour now goes to the sheet.
    runAll({"addchild(TrajectoryGroup,[sheet])", "removesceneelement(cube)"});
    model("twin").setModelColor(Qt::yellow);
    EXPECT_EQ(model("sheet").getModelColor(), Qt::yellow);
    group().setVisible(false);
    EXPECT_FALSE(model("sheet").isVisible());
}

TEST_F(Group, LeavesTheModelsOfTheSceneInTheirOrder)
{
    const auto getNames = [this] { return namesOf(m_Scene->getSceneElementsOfType(SceneVCGModel::TypeName)); };
    addBlock(*m_Scene, "late", 2, 2, 2);
    // One model was added after the group had taken its members, and loading must not bring the
    // members behind or before the others.
    const auto before = getNames();
    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject"));
    EXPECT_EQ(getNames(), before);
}

TEST_F(Group, KeepsWhatIsTypedIntoItsPanel)
{
    m_Scene->setChanged(false);
    // Each member has two boxes, radius before stepping, so index 3 is the stepping of the twin.
    // The locale supplies the decimal sign that the box expects.
    zeb::test::type(inPanel<QDoubleSpinBox>().at(3), QLocale().toString(0.025));
    EXPECT_TRUE(m_Scene->isChanged());
    runAll({"translate(cube,0,4,0,0)"});
    // Saves, loads and saves again; equal trees show that nothing is lost or rounded on the way.
    ASSERT_TRUE(save("a.zebproject") && load("a.zebproject") && save("b.zebproject"));
    EXPECT_EQ(readEntry(path("a.zebproject"), "scenetree.xml"), readEntry(path("b.zebproject"), "scenetree.xml"));
    EXPECT_EQ(group().findProperMotion(model("twin"))->stepping, 0.025);
    EXPECT_EQ(inPanel<QDoubleSpinBox>().at(3)->value(), 0.025);
    runAll({"measuresystem(0)"});
    EXPECT_SOON(inPanel<QDoubleSpinBox>().at(3)->suffix(), " inch");
    zeb::test::type(inPanel<QDoubleSpinBox>().at(3), "0.5");
    // The record stays in millimetres: 0.5 inch is 12.7.
    EXPECT_EQ(group().findProperMotion(model("twin"))->stepping, 12.7);
    runAll({"measuresystem(1)"});

    runAll({"renamesceneelement(twin,other)"});
    EXPECT_SOON(getTitles(), QStringList({"cube", "other"}));
    const auto cube = find("cube")->getWeakHandle();
    runAll({"removesceneelement(cube)"});
    EXPECT_SOON(getTitles(), QStringList("other"));
    // The panel showed the removed model, and must not keep it alive.
    EXPECT_FALSE(cube.lock());
}

TEST_F(Group, ReadsRecordsOfModelsThatComeLater)
{
    // The unknown nested elements have to be skipped without losing the record after them. The
    // record names a model that is not there yet, and its radius is not finite.
    const QString xml = R"(<propermotions><x><y/></x><propermotion ref="late" radius="inf" stepping="0.5"/>
                           </propermotions>)";
    // The first reader goes into a group outside the scene, which the pointer holds until the end
    // of the statement.
    read(xml, *zeb::util::ZPointer<SceneTrajectoryGroup>(new SceneTrajectoryGroup));
    read(xml, group());
    const auto motion = group().findProperMotion(*addBlock(*m_Scene, "late", 1, 1, 1));
    ASSERT_TRUE(motion);
    // The infinite radius is replaced by 0, while the valid stepping beside it is kept.
    EXPECT_EQ(motion->radius, 0);
    EXPECT_EQ(motion->stepping, 0.5);

    runAll({"removesceneelement(late)"});
    // The record of the removed model is gone, and those of cube and twin remain.
    EXPECT_EQ(group().getProperMotionMap().size(), 2u);
}

} // namespace

} // namespace zeb::trajectory::panelfixture
