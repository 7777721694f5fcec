#include "module_trajectory/elements/poses.h"

#include "kernel/main/running/calculation.h"
#include "module_collision/handler.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/trajectoryhandler.h"

namespace zeb::scene::trajectory {

bool isSamePlace(const SceneElement::Matrix& a, const SceneElement::Matrix& b)
{
    const auto isNear = [](double x, double y) { return std::abs(x - y) <= 1e-9 * std::max(1.0, std::abs(x)); };
    return std::equal(a.data(), a.data() + 16, b.data(), isNear);
}

Poses getPoses(const SceneElement::List& models)
{
    Poses poses;
    for (const auto& model : models)
        poses[model] = model->getTransformMatrix();
    return poses;
}

Poses selectPoses(const Poses& poses, const SceneElement::List& models)
{
    Poses selected;
    for (const auto& model : models)
        if (const auto found = poses.find(model); found != poses.end())
            selected.insert(*found);
    return selected;
}

bool isModelOrGroup(const SceneElement& element)
{
    return element.getTypeName() == SceneVCGModel::TypeName || element.getTypeName() == SceneTrajectoryGroup::TypeName;
}

SceneElement::List getMovingModels(SceneElement& modelOrGroup)
{
    if (modelOrGroup.getTypeName() == SceneVCGModel::TypeName)
        return {&modelOrGroup};
    return modelOrGroup.findAllChildsOfType(SceneVCGModel::TypeName, false);
}

bool areTaken(const Poses& poses)
{
    const auto isTaken = [](const auto& pose) { return isSamePlace(pose.first->getTransformMatrix(), pose.second); };
    return !poses.empty() && std::all_of(poses.begin(), poses.end(), isTaken);
}

bool arePosesInUse()
{
    return zeb::trajectory::TrajectoryHandler::getInstance()->isTrajectoryCalculationInProgress() ||
           zeb::collision::Handler::getInstance()->isLocked() || zeb::main::CalculationBarrier::isAnyStanding();
}

void takePoses(const Poses& poses)
{
    zeb::trajectory::placeElements(poses);
}

} // namespace zeb::scene::trajectory
