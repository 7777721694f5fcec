/*
 * Divides the scene's models into units that move as one: each trajectory group with its models,
 * then each remaining model by itself. Both methods of the handler use the same walk, so the list
 * and the maps agree on what a unit is.
 */
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::scene;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

/// Calls the function with each unit and its models.
template <class Function>
void forEachUnit(const Function& function)
{
    const ElementHandle root = _GlobalScene()->getRootNode();
    if (!root)
        return;
    // The selection node lists its members a second time.
    ElementSet met;
    // Groups must come first, so that their models are already met when single ones are sought.
    // With A and B in group G and C outside, the units are G and C.
    for (const ElementHandle& group : root->findAllChildsOfType(SceneTrajectoryGroup::TypeName, true)) {
        if (!met.insert(group).second)
            continue;
        const auto models = static_cast<const SceneTrajectoryGroup&>(*group).getVCGModelPartSet();
        met.insert(models->begin(), models->end());
        function(group, models);
    }
    for (const ElementHandle& model : root->findAllChildsOfType(SceneVCGModel::TypeName, true))
        if (met.insert(model).second)
            function(model, std::make_shared<ElementSet>(ElementSet{model}));
}

} // namespace

SceneElement::List TrajectoryHandler::getGroupedSceneElements()
{
    SceneElement::List units;
    forEachUnit([&units](const ElementHandle& unit, const auto&) { units.push_back(unit); });
    return units;
}

void TrajectoryHandler::getPreCollisionInformation(GroupBindingMap& byModel, GroupBindingMap& byUnit)
{
    // Emptied first, so that no binding of an earlier call is left. Models of one unit are all
    // bound to the same set.
    byModel.clear();
    byUnit.clear();
    forEachUnit([&](const ElementHandle& unit, const std::shared_ptr<ElementSet>& models) {
        byUnit.emplace(unit, models);
        for (const ElementHandle& model : *models)
            byModel.emplace(model, models);
    });
}

} // namespace zeb::trajectory
