#include "module_trajectory/gui/setuptrianglepathgui.h"

#include "module_trajectory/elements/scenetriangle.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/gui/pathlist.h"
#include "module_trajectory/trajectorystart.h"

using namespace zeb::scene::trajectory;
using zeb::trajectory::TrajectoryHandler;

namespace zeb::gui::trajectory {

SetupTrianglePathGUI::SetupTrianglePathGUI()
    : SetupPanel(TrajectoryHandler::ADVANCED,
                 new PathList(SceneTrianglePath::TypeName, SceneTriangle::TypeName,
                              {"hidesceneelement", "removesceneelement", "translate", "rotate"}))
{
}

void SetupTrianglePathGUI::updateGUI()
{
    SetupPanel::updateGUI();
    // Also the list: choosing a triangle would put the models back in the middle of the run.
    setEnabled(!isCalculating());
}

void SetupTrianglePathGUI::startPressed()
{
    if (const auto lambda = readLambda())
        zeb::trajectory::startAdvancedTrajectory(*lambda);
}

} // namespace zeb::gui::trajectory
