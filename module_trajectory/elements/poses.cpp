/*
 * Compares where models stand with stored poses, and works out the poses that the models of a
 * group or a single model take at a given place. All comparisons go through one matrix test whose
 * tolerance grows with the size of the entries. On top of it, other code can ask whether the scene
 * stands at a stored step or triangle, and whether the poses are in use just now.
 */
#include "module_trajectory/elements/poses.h"

#include "kernel/main/running/calculation.h"
#include "module_collision/handler.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/elements/scenetriangle.h"
#include "module_trajectory/trajectoryhandler.h"

namespace zeb::scene::trajectory {

bool isSamePlace(const SceneElement::Matrix& a, const SceneElement::Matrix& b, double tolerance)
{
    // Far from the origin all entries of a product round with the largest one.
    double largest = 0;
    for (unsigned i = 0; i < 16; ++i)
        largest = std::max(largest, std::abs(a[i]));
    // The default tolerance of 1e-9 decides up to an entry of 100. With a largest entry of 1e6 the
    // matrices may differ by 1e-5. Only the first matrix is measured.
    const double rounding = std::max(tolerance, 1e-11 * largest);
    return std::equal(a.data(), a.data() + 16, b.data(),
                      [rounding](double x, double y) { return std::abs(x - y) <= rounding; });
}

Poses selectPoses(const Poses& poses, const SceneElement::List& models)
{
    Poses selected;
    // Models without a pose are left out, so the result can be smaller than the list, or empty.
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
    const auto* const group = dynamic_cast<const SceneTrajectoryGroup*>(&modelOrGroup);
    // An element of any other type gives an empty list, and then getPosesAt has no poses either.
    return group ? group->getModels() : SceneElement::List();
}

Poses getPosesAt(SceneElement& modelOrGroup, const SceneElement::Matrix& transform)
{
    Poses poses = getPoses(getMovingModels(modelOrGroup));
    // Only the transform is replaced; the rest of each pose stays as it is at present. The cast
    // holds because a model other than the element itself can only have come from a group's list.
    for (auto& [model, pose] : poses)
        pose.transform =
            model.get() == &modelOrGroup
                ? transform
                : static_cast<const SceneTrajectoryGroup&>(modelOrGroup).getMemberTransform(transform, *model);
    return poses;
}

Poses getPosesAt(SceneElement& modelOrGroup, const SceneElement::Vector& position)
{
    SceneElement::Matrix transform = modelOrGroup.getTransformMatrix();
    // Writes rows 0 to 2 of column 3, the translation, in one go. This needs a matrix that is
    // stored column by column.
    std::copy_n(position.data(), 3, &transform(0, 3));
    return getPosesAt(modelOrGroup, transform);
}

bool areTaken(const Poses& poses)
{
    // A group passes without a look at its pose. For a model the pivot has to match as well, so
    // one whose pivot has been moved since does not count as standing there, though countStanding
    // would count it.
    const auto isTaken = [](const auto& placed) {
        if (placed.first->getTypeName() == SceneTrajectoryGroup::TypeName)
            return true;
        const Pose present = getPose(*placed.first);
        return isSamePlace(present.transform, placed.second.transform) &&
               isSamePlace(present.origin, placed.second.origin);
    };
    return !poses.empty() && std::all_of(poses.begin(), poses.end(), isTaken);
}

std::size_t countStanding(const Poses& poses)
{
    return std::count_if(poses.begin(), poses.end(), [](const auto& placed) {
        return isSamePlace(getPose(*placed.first).getPlace(), placed.second.getPlace());
    });
}

bool areAnyStoredPosesTaken()
{
    // One step at which all its models stand is enough. A step without poses cannot match, since
    // areTaken is false for it.
    for (const auto* const result : zeb::trajectory::TrajectoryHandler::getInstance()->getResults())
        if (const auto steps = result->getMatrixMapList(); std::any_of(steps.begin(), steps.end(), &areTaken))
            return true;
    // Triangles carry poses of their own, so they can match when no result does.
    const SceneElement::List triangles = _GlobalScene()->getSceneElementsOfType(SceneTriangle::TypeName);
    return std::any_of(triangles.begin(), triangles.end(), [](const auto& triangle) {
        return areTaken(static_cast<const SceneTriangle&>(*triangle).getElementMatrices());
    });
}

bool arePosesInUse()
{
    // The answer is about this moment and holds no lock, so it can be out of date soon after.
    return zeb::trajectory::TrajectoryHandler::getInstance()->isTrajectoryCalculationInProgress() ||
           zeb::collision::Handler::getInstance()->isLocked() || zeb::main::CalculationBarrier::isAnyStanding();
}

} // namespace zeb::scene::trajectory
