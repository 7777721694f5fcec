// Whether a start asks for members of groups that an earlier run has left displaced.

#include "module_history/commands/createsavepoint.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/results/displacements.h"
#include "module_trajectory/tests/resultfixture.h"
#include "tests/support/plytext.h"

using namespace zeb::trajectory;
using namespace zeb::project::fixtures;
using zeb::math::Matrix4;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace {

/// The cube goes down into the sheet, or along it. Its group, if it has one, or that of the sheet holds two models
/// more.
class Displaced : public fixtures::ResultTest, public testing::WithParamInterface<const char*>
{
protected:
    // Puts the cube above the sheet and groups the tested member with two cubes that stand aside,
    // at (9, 5, 8) and (18, 5, 8). Every member gets a radius, so the neighbours could give way as
    // well.
    void SetUp() override
    {
        ResultTest::SetUp();
        m_Contacts.setCollisionActivation(false);
        runAll({"translate(cube,0,0,3,1)"});
        for (const int i : {1, 2}) {
            const ElementHandle model = fixtures::makeCube().makeModel(QString("beside%1").arg(i)).get();
            m_Scene->addElement(model.get());
            model->setTransformMatrix(Matrix4::createTranslation(9 * i, 5, 8));
        }
        runAll({QString("selectsceneelements([%1,beside1,beside2])").arg(GetParam()), "addtrajectorygroup",
                "setpropermotionsettings(1,0,0,1)"});
        for (const char* name : {GetParam(), "beside1", "beside2"})
            getGroup().setRadius(*find(name), 0.5);
    }

    // A reference cast throws std::bad_cast if the element of that name is of another type.
    SceneTrajectoryGroup& getGroup() const { return dynamic_cast<SceneTrajectoryGroup&>(*find("TrajectoryGroup")); }
    void runAll(const QStringList& commands) const
    {
        for (const QString& command : commands)
            EXPECT_TRUE(run(command)) << command.toStdString();
    }
    // Names and not handles, so that the result can be compared with the test parameter and a
    // failure can be read.
    QStringList whoIsDisplaced() const
    {
        QStringList names;
        for (const auto& [model, delta] : findDisplaced())
            names << model->getName();
        return names;
    }
};

// With "sheet" the cube moves alone and the sheet is the member that gives way; with "cube" the
// whole group is the mover and its own member is displaced.
INSTANTIATE_TEST_SUITE_P(Members, Displaced, testing::Values("sheet", "cube"));

TEST_P(Displaced, UntilTheyStandAtHomeOrWhereTheUserHasPutThem)
{
    const QString member = GetParam(), mover = member == "cube" ? "TrajectoryGroup" : "cube";
    // Read once, before the first run. Both paths start from this centre, so the mover has to be
    // back here before each case.
    const auto center = find(mover)->getCenter();
    const auto at = [&](double height) {
        return QString("%1,%2,%3").arg(center[0]).arg(center[1]).arg(center[2] + height);
    };
    const QString go = QString("starttrajectory(%1,0.5,[%2,%3])").arg(mover, at(0), at(-2.4)),
                  goUp = QString("starttrajectory(%1,0.5,[%2,%3])").arg(mover, at(0), at(2));
    // Just the last case loads this model. Its sides of 90 and 120 make a diagonal of 150.
    writeFile(path("larger.ply"), zeb::test::makePly({"0 0 -90", "90 0 -90", "0 120 -90"}, {"3 0 1 2"}));
    const QString project = path("a.zebproject"), saved = "saveproject(" + project + ")",
                  loaded = "loadproject(" + project + ")";
    // Kept by name, because a case may load the project; the poses then go to whichever elements
    // bear the names afterwards.
    std::map<QString, zeb::scene::Pose> home;
    for (const char* name : {"sheet", "cube", "beside1", "beside2"})
        home[name] = getPose(*find(name));

    const struct
    {
        // Printed when the case fails, to tell which one it was.
        const char* since;
        QStringList commands;
        // Whether the member still counts as displaced after the commands. Undoing the run gives
        // false, undoing and redoing it gives true.
        bool areDisplaced;
    } cases[] = {
        {"nothing", {}, true},
        {"the group was moved and turned",
         {"translate(TrajectoryGroup,5,6,7,0)", "rotate(TrajectoryGroup,1,2,1,40,1,0)"},
         true},
        {"it was moved back by undo", {"translate(TrajectoryGroup,5,6,7,0)", "undo"}, true},
        {"a neighbour was moved", {"translate(beside1,5,6,7,0)"}, true},
        {"both neighbours were moved", {"translate(beside1,5,6,7,0)", "translate(beside2,1,0,0,0)"}, true},
        {"the first step was deleted", {"deletetimesteps(0,0)"}, true},
        {"the steps were deleted, and the group moved",
         {"deletetimesteps", "translate(TrajectoryGroup,5,6,7,0)"},
         true},
        {"the run was undone", {"undo"}, false},
        {"the run was undone and redone", {"undo", "redo"}, true},
        {"the first step was looked at", {"showpathstep(1,0)"}, false},
        {"the first step and the last but one were looked at", {"showpathstep(1,0)", "showpathstep(1,5)"}, true},
        {"it was set right, as far as one sees", {"translate(" + member + ",0,0,0.31,0)"}, false},
        {"another run met nothing", {goUp}, true},
        {"the first step of such a run was looked at", {goUp, "showpathstep(1,0)"}, true},
        {"it was saved and loaded", {saved, loaded}, true},
        {"the group was moved, saved and loaded", {"translate(TrajectoryGroup,5,6,7,0)", saved, loaded}, true},
        {"it was saved and loaded without steps", {"deletetimesteps", saved, loaded}, true},
        {"it was saved and loaded without the first step", {"deletetimesteps(0,0)", saved, loaded}, true},
        {"the first step was looked at, saved and loaded", {"showpathstep(1,0)", saved, loaded}, false},
        {"it was set right before another run, and a savepoint led back",
         {"deletetimesteps", zeb::commands::history::CreateSavepoint::getCommandString("kept", {}),
          "translate(" + member + ",0,0,0.31,0)", goUp, "restoresavepoint(kept)"},
         true},
        {"a model came, and another scale", {"loadmodel(" + path("larger.ply") + ",1,inplace)"}, true},
    };
    // All cases share one scene and run in this order. Each begins with its own run downwards and
    // ends by putting the four models back, while the elements and steps that its commands leave
    // behind stay.
    for (const auto& [since, commands, areDisplaced] : cases) {
        runAll({go});
        // Without this check, a run that displaced nothing would satisfy the cases that expect an
        // empty list. It ends the whole test, since later cases start from the same run.
        ASSERT_EQ(whoIsDisplaced(), QStringList(member));
        runAll(commands);
        // The whole list is compared, so a neighbour in it fails the case too, even where the
        // commands have moved both neighbours.
        EXPECT_EQ(whoIsDisplaced(), areDisplaced ? QStringList(member) : QStringList()) << since;
        Poses before;
        for (const auto& [name, pose] : home)
            before[find(name)] = pose;
        // Takes back both the displacement and what the commands moved. Otherwise the next run
        // would start away from the centre read above, or with a member already displaced.
        takePoses(before);
    }
}

} // namespace
