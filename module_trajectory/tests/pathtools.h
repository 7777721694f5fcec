#pragma once

#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/tests/panelfixture.h"
#include "module_trajectory/trajectorystart.h"

/// For the tests of paths that are laid out in the scene.
namespace zeb::trajectory::fixtures {

using zeb::project::fixtures::fire;
using zeb::project::fixtures::setProjectSetting;
using zeb::scene::trajectory::SceneTriangle;
using zeb::scene::trajectory::SceneTrianglePath;

class PathToolsTest : public panelfixture::PanelTest
{
protected:
    zeb::util::ZPointer<SceneTrianglePath> trianglePath() const { return SceneTrianglePath::find(*m_Scene); }
    SceneTriangle& triangle(std::size_t n) const { return *trianglePath()->getTriangles().at(n); }
    /// In the user's lengths.
    double heightOf(const QString& name) const
    {
        return find(name)->getCenter()[2] / zeb::scene::toSceneLength(*m_Scene, 1);
    }

    /// Two triangles of the cube, at its height of 5 and at 9, where it then stands.
    void layOutTriangles()
    {
        const QString add = "addscenetriangle(0,0,5,3,0,5,0,3,5,cube)";
        runAll({"translate(cube,0,0,5,1)", add, add, "translate(SceneTriangle_1,0,0,4,0)"});
    }

    /// With one that stands in line behind them, and has nothing to do.
    static void waitForCommands() { run("upgradescene"); }

    /// As the button does it; returns the command of the calculation.
    QString startAdvanced(double lambda = 1)
    {
        zeb::test::UserCommands commands;
        startAdvancedTrajectory(lambda);
        waitForCommands();
        return commands.take().filter("starttriangletrajectory").join(' ');
    }

    std::vector<double> heightsOfSteps() const
    {
        std::vector<double> heights;
        for (const auto& step : m_Results.getAdvancedTrajectoryInfo()->getMatrixMapList())
            heights.push_back(step.at(find("cube")).transform(2, 3) / toSceneLength(*m_Scene, 1));
        return heights;
    }

    TrajectoryHandler& m_Results = *TrajectoryHandler::getInstance();
};

} // namespace zeb::trajectory::fixtures
