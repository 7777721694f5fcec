// Where a run along triangles begins, whatever has been done since they were laid out.

#include "module_history/commands/createsavepoint.h"
#include "module_scene/tree/usermove.h"
#include "module_trajectory/tests/pathtools.h"
#include "tests/support/plytext.h"

using namespace testing;
using namespace zeb::scene;
using namespace zeb::trajectory;
using namespace zeb::trajectory::fixtures;
using zeb::scene::fixtures::addBlock;
using zeb::scene::trajectory::getMovingModels;
using zeb::scene::trajectory::isSamePlace;

namespace {

/// Triangles at the heights 5, 9 and 13, at the last of which the cube, or its group, stands.
struct RunStart : PathToolsTest
{
    // Lays the three triangles one after the other, with the mover taken along each time. The
    // mover is put at 5, where the first triangle is made. The second is made there too and then
    // raised by 4 to 9, and the third is made at 9 and raised to 13. The final argument of
    // translate tells a place (1) from an offset (0), so the same numbers mean different things in
    // the two forms.
    void layOut(const QString& mover)
    {
        const QString add = "addscenetriangle(0,0,5,3,0,5,0,3,5," + mover + ")";
        runAll({"translate(" + mover + ",0,0,5,1)", add, add, "translate(SceneTriangle_1,0,0,4,0)",
                "addscenetriangle(0,0,9,3,0,9,0,3,9," + mover + ")", "translate(SceneTriangle_2,0,0,4,0)"});
    }

    // Moves only the point the model turns about, to 3 beside its centre in x. The case that uses
    // it still expects a start at 5, so this must not count as the user having placed the model.
    static void movePivot(SceneElement& model)
    {
        // The move has to be opened before the origin changes and finished after it, so that it
        // spans the change.
        UserMove move(&model);
        model.setOriginPosition(model.getCenter() + SceneElement::Vector(3, 0, 0, 0));
        move.finish();
    }

    /// Far below. The scene takes another scale with it.
    void addLargeModel()
    {
        // One triangle, 600 by 800 at z = -300, against a layout only a few units wide. The file
        // name matters, as a case further down adds the model to the group as "large".
        zeb::test::writeFile(path("large.ply"),
                             zeb::test::makePly({"-300 -400 -300", "300 -400 -300", "300 400 -300"}, {"3 0 1 2"}));
        runAll({QString("loadmodel(%1,1,inplace)").arg(path("large.ply"))});
    }

    /// Without what the path knows of its parent.
    void reopenAsOlderProject()
    {
        // Saves the project, cuts one block out of its scene tree, packs the entries again in
        // their old order under another name and loads the result.
        EXPECT_TRUE(save("a.zebproject"));
        zeb::io::ZGZFile file(path("a.zebproject"));
        zeb::io::ZTarFile archive(&file);
        archive.open(QIODevice::ReadOnly);
        zeb::project::fixtures::Entries entries;
        for (const QString& name : archive.getNames())
            entries.emplace_back(name, zeb::project::fixtures::readEntry(path("a.zebproject"), name));
        for (auto& [name, content] : entries)
            if (name == "scenetree.xml") {
                // The search starts behind "<radiusColor" because other elements before it can
                // have a block with the same tag, and those have to stay.
                const int begin = content.indexOf("<elementmatrices>", content.indexOf("<radiusColor"));
                const QByteArray end = "</elementmatrices>";
                // The length counts the closing tag in: with the block at 100 and its closing tag
                // of 18 characters at 150, 150 + 18 - 100 = 68 characters go.
                content.remove(begin, content.indexOf(end, begin) + end.size() - begin);
            }
        zeb::project::fixtures::writeProject(path("older.zebproject"), entries);
        EXPECT_TRUE(load("older.zebproject"));
    }

    // The new point lies at 40, above the two at 30 and 34 along which the cube has run by then.
    void importAnotherPoint()
    {
        zeb::test::writeFile(path("point.txt"), "0 0 40");
        runAll({QString("importpoints(%1,1)").arg(path("point.txt"))});
    }

    // Runs the steps in order. A few plain phrases stand for things that take more than one
    // command or a call; whatever matches none of them goes to runAll as a command, so a phrase
    // has to be spelt exactly as it is here.
    void work(const QStringList& steps)
    {
        // The trace adds the step to a failure message, below the list of steps that the calling
        // test has put there.
        for (const QString& step : steps) {
            SCOPED_TRACE(step.toStdString());
            if (step.startsWith("start in steps of "))
                startAdvanced(step.section(' ', -1).toDouble());
            else if (step == "save and load")
                EXPECT_TRUE(save("a.zebproject") && load("a.zebproject"));
            else if (step == "save and load as an older project")
                reopenAsOlderProject();
            else if (step == "move the pivot")
                movePivot(*find("cube"));
            else if (step == "make a savepoint")
                runAll({zeb::commands::history::CreateSavepoint::getCommandString("kept", {})});
            else if (step == "add a large model")
                addLargeModel();
            else if (step == "import another point")
                importAnotherPoint();
            else
                runAll({step});
        }
    }
};

} // namespace

// Each case lays out the triangles anew, takes its steps and compares the height of the first step
// of the last run. A place given by hand counts until a run has begun from it: after one start
// from 20 the next begins at 5 again, but undoing that start brings 20 back.
TEST_F(RunStart, IsTheFirstTriangleUnlessTheUserHasMovedTheModelSince)
{
    const QString start = "start in steps of 1", otherStart = "start in steps of 0.9", look = "showpathstep(2,2)",
                  byHand = "translate(cube,0,0,20,1)", dropSteps = "deletetimesteps", large = "add a large model",
                  reopen = "save and load", dropLast = "removesceneelement(SceneTriangle_2)", keep = "make a savepoint",
                  restore = "restoresavepoint(kept)", points = path("points.txt");
    // Runs the cube along two points instead of triangles. Such a run moves the cube too, yet does
    // not count as a move by hand. One case takes just the two points from here and sends the
    // sheet along them, which must leave the cube's place at 20 in force.
    const QStringList alongPoints{"addscenepathpoint(0,0,30)", "addscenepathpoint(0,0,34)", "starttrajectory(cube,1)"};
    // The steps, and the height at which the run has to begin: 5 for the first triangle, 9 once
    // that one is removed, and otherwise where the user has put the cube.
    const std::pair<QStringList, double> cases[] = {
        {{start}, 5},
        {{dropLast, start}, 5},
        {{dropLast, large, start}, 5},
        {{dropLast, reopen, start}, 5},
        {{dropLast, keep, start, restore, start}, 5},
        {{dropLast, keep, "removesceneelement(SceneTrianglePath)", restore, start}, 5},
        {{"removesceneelement(SceneTriangle)", start}, 9},
        {{byHand, "addscenetriangle(0,0,20,3,0,20,0,3,20,cube)", "removesceneelement(SceneTriangle_3)", start}, 5},
        {{"move the pivot", start}, 5},
        {{start, dropSteps, start}, 5},
        {{start, look, dropSteps, start}, 5},
        {{start, look, dropSteps, reopen, start}, 5},
        {{start, look, reopen, dropSteps, start}, 5},
        {{start, look, "save and load as an older project", dropSteps, start}, 5},
        {{start, look, large, start}, 5},
        {{start, "switchtrajectorymode(1)", "showtimestep(2)", start}, 5},
        {{start, look, keep, "showpathstep(2,5)", "restoresavepoint(kept,[positions])", start}, 5},
        {{start, look, otherStart, "undo", start}, 5},
        {{start, look, byHand, dropSteps, "undo", start}, 5},
        {{start, look, byHand, "showpathstep(2,4)", "undo", dropSteps, "undo", start}, 5},
        {{start, look, keep, otherStart, reopen, restore, start}, 5},
        {alongPoints + QStringList{start}, 5},
        {alongPoints +
             QStringList{"exportpoints(" + points + ")", "importpoints(" + points + ",0)", "showpathstep(1,2)", start},
         5},
        {alongPoints + QStringList{"import another point", start}, 5},
        {{byHand, start, start}, 5},
        {{byHand, start, "showpathstep(2,0)", start}, 5},

        {{byHand, start}, 20},
        {{byHand, large, start}, 20},
        {{byHand, reopen, start}, 20},
        {{byHand, dropLast, start}, 20},
        {{byHand, "translate(cube,0,0,30,1)", "undo", start}, 20},
        {{byHand, start, "undo", start}, 20},
        {{byHand, start, "undo", reopen, start}, 20},
        {{byHand, keep, start, reopen, restore, start}, 20},
        {{byHand, alongPoints[0], alongPoints[1], "starttrajectory(sheet,1)", "showpathstep(1,2)", start}, 20},
        {{start, "translate(cube,0,0,7,1)", start}, 7},
    };
    for (const auto& [steps, height] : cases) {
        SCOPED_TRACE(steps.join(", ").toStdString());
        layOut("cube");
        work(steps);
        // A run without steps gives 0, which no case expects, so it fails here instead of reading
        // past the end.
        const std::vector<double> heights = heightsOfSteps();
        EXPECT_NEAR(heights.empty() ? 0 : heights[0], height, 1e-6);
        // The framework sets a fixture up once per test, so the loop has to clear the scene and
        // set it up again for the next case.
        clear();
        PathToolsTest::SetUp();
    }
}

// The heights are those of the cube, which stands 0.5 below the middle of the group: with the
// group at 5 it is at 4.5, and with the group at 20 at 19.5. Raising the cube alone by 0.5 makes
// that 5. Moving a member within the group thus changes the arrangement, but not the triangle from
// which the group starts.
TEST_F(RunStart, AGroupGoesThereWithItsMembersAsTheyAre)
{
    const QString aside = "translate(rider,1,0,0,0)";
    // In the last case the offsets add up: 4.5, and 0.5 and 1 by which the cube is raised before
    // and after the first start, make 6. The place at 20 is used up by that first start.
    const std::pair<QStringList, double> cases[] = {
        {{}, 4.5},
        {{aside}, 4.5},
        {{aside, "save and load"}, 4.5},
        {{aside, "start in steps of 1", "showpathstep(2,0)"}, 4.5},
        {{aside, "start in steps of 1", "showpathstep(2,3)"}, 4.5},
        {{aside, "start in steps of 1", "deletetimesteps"}, 4.5},
        {{"translate(cube,0,0,0.5,0)", "start in steps of 1", "showpathstep(2,2)", "deletetimesteps"}, 5},
        {{"translate(rider,0,0,1,0)", "start in steps of 1", "translate(cube,0,0,0.5,0)"}, 5},
        {{aside, "start in steps of 1", "showpathstep(2,0)", "translate(rider,-1,0,0,0)", "start in steps of 1",
          "showpathstep(2,0)", aside},
         4.5},
        {{"removesceneelement(SceneTriangle_2)", aside}, 4.5},
        {{"translate(cube,0,0,0.5,0)"}, 5},
        {{"add a large model", "addchild(movers,[large])"}, 4.5},
        {{"translate(movers,0,0,20,1)", aside}, 19.5},
        {{"translate(movers,0,0,20,1)", aside, "start in steps of 1", "showpathstep(2,0)"}, 4.5},
        {{"translate(tail,0,0.3,0,0)", "translate(rider,0,0.2,0,0)", "start in steps of 1", "translate(cube,0,0,0.5,0)",
          "start in steps of 1"},
         5},
        {{"translate(cube,0,0,0.5,0)", "translate(movers,0,0,20,1)", "start in steps of 1", "translate(cube,0,0,1,0)"},
         6},
    };
    for (const auto& [steps, height] : cases) {
        SCOPED_TRACE(steps.join(", ").toStdString());
        addBlock(*m_Scene, "rider", 2, 2, 2);
        addBlock(*m_Scene, "tail", 2, 2, 2);
        runAll({"translate(rider,0,0,1,1)", "translate(tail,0,5,0.5,1)", "selectsceneelements([cube,rider,tail])",
                "addtrajectorygroup"});
        // The steps address the group by this name, so it has to be set before they run.
        find("TrajectoryGroup")->setName("movers");
        layOut("movers");
        work(steps);
        // Taken after the steps and before the last start, as this arrangement is the one the run
        // has to keep.
        const Poses before = getPoses(getMovingModels(*find("movers")));
        work({"start in steps of 1"});
        EXPECT_NEAR(heightsOfSteps().at(0), height, 1e-6);
        const Poses first = m_Results.getAdvancedTrajectoryInfo()->getMatrixMapList()[0];
        const ElementHandle cube = find("cube");
        // Compares each member as seen from the cube, since the group as a whole does move. A
        // rider 1 above the cube at 12.5 is at 13.5, and has to be at 5.5 when the cube begins at
        // 4.5.
        for (const auto& [model, pose] : before)
            EXPECT_TRUE(isSamePlace(before.at(cube).transform.getInverse() * pose.transform,
                                    first.at(cube).transform.getInverse() * first.at(model).transform))
                << model->getName().toStdString();
        clear();
        PathToolsTest::SetUp();
    }
}

TEST_F(RunStart, ATriangleThatIsStillChosenTakesTheModelAlongFromItsOwnPlace)
{
    layOut("cube");
    work({"start in steps of 1", "selectsceneelements([SceneTriangle_1])", "showpathstep(2,2)"});
    // The cube itself, the place the triangle keeps for it (row 2, column 3 is the shift in z) and
    // the triangle, which is level, so that its centre has the height of its corners. All three
    // agree while the cube stands at the triangle.
    const auto heights = [&] {
        return std::array{heightOf("cube"), triangle(1).getElementMatrices().at(find("cube")).transform(2, 3),
                          triangle(1).getCenter()[2]};
    };
    work({"translate(SceneTriangle_1,0,0,1,0)"});
    EXPECT_THAT(heights(), ElementsAre(10, 10, 10));
    work({"undo"});
    EXPECT_THAT(heights(), ElementsAre(9, 9, 9));
    // The cube goes to 10 and not to 21: it is first brought to the triangle's place at 9, and
    // then both rise by 1.
    work({"translate(cube,0,0,20,1)", "translate(SceneTriangle_1,0,0,1,0)"});
    EXPECT_THAT(heights(), ElementsAre(10, 10, 10));
    // Two undos leave the cube's own move to 20 standing, so bringing it to the triangle is undone
    // separately from raising the triangle.
    work({"undo", "undo"});
    EXPECT_THAT(heights(), ElementsAre(20, 9, 9)) << "what the user had placed comes back";
    // A shift by nothing still brings the cube from 20 to the triangle.
    work({"translate(SceneTriangle_1,0,0,0,0)"});
    EXPECT_THAT(heights(), ElementsAre(9, 9, 9)) << "as a click on it does";
}
