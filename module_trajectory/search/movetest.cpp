#include "module_trajectory/search/movetest.h"

#include "kernel/log/warn.h"
#include "module_collision/groups/collisiongroups.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using zeb::math::Matrix4;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

constexpr zeb::log::Warner warn("commands/trajectorycommand");

constexpr unsigned MeasuredFaces = 100;

std::shared_ptr<ElementSet> without(const ElementSet& models, const ElementHandle& model)
{
    auto rest = std::make_shared<ElementSet>(models);
    rest->erase(model);
    return rest;
}

} // namespace

ElementMatrixMap createMatrixMapForCollision(const ElementHandle& mover, const Matrix4& transform,
                                             const GroupBindingMap& byUnit)
{
    ElementMatrixMap matrices;
    for (const auto& [unit, models] : byUnit) {
        const bool moves = unit == mover;
        if (auto* const group = moves ? dynamic_cast<SceneTrajectoryGroup*>(unit.get()) : nullptr) {
            group->modifyToCompleteTransformMatrix(transform, matrices);
            continue;
        }
        if (moves && models->size() != 1)
            warn("there is a group with elements which is not a trajectorygroup!?");
        const auto add = [&](const ElementHandle& element) {
            matrices.try_emplace(element, moves ? element->modifyToCompleteTransformMatrix(transform)
                                                : element->getCompleteTransformMatrix());
        };
        add(unit);
        std::for_each(models->begin(), models->end(), add);
    }
    return matrices;
}

void reBuildPartAndVCGMaps(const ElementHandle& group, const ElementHandle& model, GroupBindingMap& byUnit,
                           GroupBindingMap& byModel, bool onlyOwnGroup)
{
    const auto rest = without(*byUnit.at(group), model);
    const auto alone = std::make_shared<ElementSet>(ElementSet{model});
    if (onlyOwnGroup) {
        byUnit.clear();
        byModel.clear();
    }
    byUnit[group] = rest;
    byUnit.emplace(model, alone);
    for (const ElementHandle& other : *rest)
        byModel[other] = rest;
    byModel[model] = alone;
}

void checkAverageEdgeLength(const GroupBindingMap& byUnit, double sceneDistance, double scale)
{
    for (const auto& [unit, models] : byUnit)
        for (const ElementHandle& element : *models) {
            const auto* const model = dynamic_cast<const zeb::scene::SceneVCGModel*>(element.get());
            if (!model) {
                warn("none vcg model found in part set");
                continue;
            }
            if (const double edge = model->getAverageEdgeLength(MeasuredFaces) * scale; edge > sceneDistance)
                warn(QString("current collision distance is %1 lower then the first 100 edge lengths of %2")
                         .arg(QString::number((edge - sceneDistance) / scale, 'f', 6), model->getName()));
        }
}

bool isUnit(const ElementHandle& mover, const GroupBindingMap& byUnit)
{
    if (!byUnit.count(mover))
        warn("can move can not find element in elements map?", "canDoMove");
    return byUnit.count(mover);
}

bool canDoMove(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
               const ElementMatrixMap& matrices, unsigned long timeStep)
{
    if (!isUnit(mover, byUnit))
        return false;
    const ElementSet& moving = *byUnit.at(mover);
    for (const auto& [key, ofOther] : groups) {
        const ElementHandle other = ofOther->getSceneElement();
        if (moving.count(other))
            continue;
        for (const ElementHandle& model : moving) {
            const auto& ofModel = groups.at(model.get());
            if (ofModel->getCollidingFacesForTimestep(timeStep) > 0 &&
                ofModel->hasFaceCollision(timeStep, ofOther.get(), matrices.at(model), matrices.at(other)))
                return false;
        }
    }
    return true;
}

void deleteLastTimeStep(const CollisionGroupsMap& groups)
{
    for (const auto& [model, ofModel] : groups)
        ofModel->deleteTimestep(ofModel->getCollisionTimes() - 1);
}

} // namespace zeb::trajectory
