#pragma once

#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/tests/projecttest.h"
#include "module_scene/tests/placement.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryhandler.h"
#include "tests/support/commandaction.h"
#include "tests/support/userinput.h"

/// For the tests of groups, docks and playback.
namespace zeb::trajectory::panelfixture {

using namespace zeb::scene::fixtures;
using namespace zeb::project::fixtures;

inline const auto* const g_Environment =
    zeb::test::hostModules<zeb::project::ModuleProject, zeb::scene::ModuleScene, zeb::history::ModuleHistory,
                           zeb::collision::ModuleCollision, ModuleTrajectory>();

/// Begins with "sheet", far below and of a size that leaves the scene unscaled, and "cube" at the origin.
class PanelTest : public ProjectTest
{
protected:
    void SetUp() override
    {
        ProjectTest::SetUp();
        addBlock(*m_Scene, "sheet", 60, 80, 0)->setTransformMatrix(Matrix4::createTranslation(0, 0, -50));
        addBlock(*m_Scene, "cube", 2, 2, 2);
    }

    ElementHandle find(const QString& name) const { return m_Scene->getSceneElement(name); }
    std::vector<double> placeOf(const QString& name) const { return positionOf(*find(name)); }
    /// Also waits for the detections that they start.
    static void runAll(const QStringList& commands)
    {
        for (const QString& command : commands) {
            EXPECT_TRUE(run(command)) << command.toStdString();
            zeb::collision::Handler::getInstance()->waitForDetections();
        }
    }
};

} // namespace zeb::trajectory::panelfixture
