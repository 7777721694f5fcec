/*
 * Tests whether a unit may stand at a trial position, by intersecting its models' contact faces
 * with those of the models outside it. A caller first has the matrices computed for the trial
 * transform, then passes them with the index of a stored time step to a test, which stops at the
 * first pair that meets. The other functions serve such tests: they split a model off its group,
 * warn of coarse meshes, compare matrix maps and drop the last time step.
 */
#include "module_trajectory/search/movetest.h"

#include "kernel/log/warn.h"
#include "module_collision/groups/collisiongroups.h"
#include "module_collision/octrees/octreespheretriangle.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using zeb::collision::CollisionGroups;
using zeb::collision::OctreeSphereTriangle;
using zeb::log::warn;
using zeb::math::Matrix4;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::trajectory {

namespace {

constexpr unsigned MeasuredFaces = 100;

/// To two digits.
double roundUp(double length)
{
    // The unit is a tenth of the length's leading power of ten: 3.14 has the unit 0.1 and becomes
    // 3.2, 347 has the unit 10 and becomes 350. The length must be above 0, as zero has no
    // logarithm.
    const double unit = std::pow(10, std::floor(std::log10(length)) - 1);
    return std::ceil(length / unit) * unit;
}

std::shared_ptr<ElementSet> without(const ElementSet& models, const ElementHandle& model)
{
    auto rest = std::make_shared<ElementSet>(models);
    rest->erase(model);
    return rest;
}

/// Whether meet(groups of a moving model, groups of another) for any such pair.
template <class Meet>
bool anyPairMeets(const CollisionGroupsMap& groups, const ElementSet& moving, const Meet& meet)
{
    // Models of the moving set are skipped as partners, so contacts within it do not count. Each
    // moving model needs its own entry in `groups`, because at() expects one.
    for (const auto& [key, ofOther] : groups)
        if (!moving.count(ofOther->getSceneElement()))
            for (const ElementHandle& model : moving)
                if (meet(*groups.at(model.get()), *ofOther))
                    return true;
    return false;
}

OctreeSphereTriangle createOctree(const CollisionGroups& groups, unsigned long timeStep,
                                  const ElementMatrixMap& matrices)
{
    const zeb::math::Box4 box = groups.getSceneElement()->getBoundingBox(false);
    // Half the diagonal is the distance from the centre to a corner, so the whole box is covered.
    OctreeSphereTriangle octree(2, box.getCenter(), box.getSize().length() / 2, true);
    const std::shared_lock lock(groups.getLock());
    if (const auto* const step = groups.getCollisionGroupTimeT(timeStep))
        for (const zeb::collision::CollisionGroup* group : *step)
            for (const zeb::scene::CFaceO* face : group->getFaces())
                octree.addOptimizedFace(face);
    // The faces were added as the model stores them; only now is the tree carried to the trial
    // position. Without groups for the time step it stays empty.
    octree *= matrices.at(groups.getSceneElement());
    return octree;
}

} // namespace

ElementMatrixMap createMatrixMapForCollision(const ElementHandle& mover, const Matrix4& transform,
                                             const GroupBindingMap& byUnit)
{
    ElementMatrixMap matrices;
    for (const auto& [unit, models] : byUnit) {
        const bool moves = unit == mover;
        // Only a moving group fills in the matrices itself. A resting group goes the way below
        // like any other unit, with the complete matrices that it and its models have now.
        if (auto* const group = moves ? dynamic_cast<SceneTrajectoryGroup*>(unit.get()) : nullptr) {
            group->modifyToCompleteTransformMatrix(transform, matrices);
            continue;
        }
        if (moves && models->size() != 1)
            warn("there is a group with elements which is not a trajectorygroup!?");
        const auto add = [&](const ElementHandle& element) {
            // A single model can be both the unit and a member of its set; try_emplace then keeps
            // the first entry.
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
    // The remainder must be taken before the maps are cleared, as it is read from `byUnit`. Taking
    // b out of {a, b, c} leaves {a, c} to the group and gives b the set {b}; in `byModel`, a and c
    // then share one set.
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
    double longest = 0;
    for (const auto& [unit, models] : byUnit)
        for (const ElementHandle& element : *models) {
            const auto* const model = dynamic_cast<const zeb::scene::SceneVCGModel*>(element.get());
            if (!model) {
                warn("none vcg model found in part set");
                continue;
            }
            longest = std::max(longest, model->getAverageEdgeLength(MeasuredFaces) * model->getScalingFactor());
        }
    // Dividing by `scale` leads back to the unit of the message: at a scale of 2, a longest edge
    // of 6.28 is 3.14 mm, and 3.2 mm is suggested.
    if (longest > sceneDistance)
        warn(QObject::tr(
                 "With a \"set distance\" of %1 mm models may pass through each other unseen, because the edges of "
                 "their triangles are longer. A distance of %2 mm would do.")
                 .arg(sceneDistance / scale)
                 .arg(roundUp(longest / scale)));
}

bool isUnit(const ElementHandle& mover, const GroupBindingMap& byUnit)
{
    if (!byUnit.count(mover))
        warn("can move can not find element in elements map?");
    return byUnit.count(mover);
}

bool canDoMove(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
               const ElementMatrixMap& matrices, unsigned long timeStep)
{
    const auto meet = [&](const CollisionGroups& own, const CollisionGroups& other) {
        return own.getCollidingFacesForTimestep(timeStep) > 0 &&
               own.hasFaceCollision(timeStep, &other, matrices.at(own.getSceneElement()),
                                    matrices.at(other.getSceneElement()));
    };
    return isUnit(mover, byUnit) && !anyPairMeets(groups, *byUnit.at(mover), meet);
}

bool checkCollisionOccured(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
                           const ElementMatrixMap& matrices, unsigned long timeStep)
{
    // Asked here as well, because canDoMove() answers false for an unknown mover, which the
    // negation would turn into a collision.
    if (byUnit.count(mover))
        return !canDoMove(groups, mover, byUnit, matrices, timeStep);
    warn("checkCollisionOccured can not find element in elements map?");
    return false;
}

bool canMoveByOctree(const CollisionGroupsMap& groups, const ElementHandle& mover, const GroupBindingMap& byUnit,
                     const ElementMatrixMap& matrices, unsigned long timeStep)
{
    // Nothing checks the mover here, so it must be a key of `byUnit`.
    return !anyPairMeets(groups, *byUnit.at(mover), [&](const CollisionGroups& own, const CollisionGroups& other) {
        OctreeSphereTriangle first = createOctree(own, timeStep, matrices);
        OctreeSphereTriangle second = createOctree(other, timeStep, matrices);
        return OctreeSphereTriangle::hasCollision(first.getCollisions(&second), matrices);
    });
}

bool equalMatrixMap(const ElementMatrixMap& first, const ElementMatrixMap& second)
{
    // With equal sizes, finding each element of the first map in the second proves that the keys
    // are the same.
    if (first.size() != second.size())
        return false;
    for (const auto& [element, matrix] : first) {
        const auto other = second.find(element);
        if (other == second.end())
            return false;
        if (matrix != other->second) {
            warn("unequal matrix for " + element->getName());
            matrix.dump();
            other->second.dump();
            return false;
        }
        zeb::log::Logger::log(3000, "equal matrix for %s", qPrintable(element->getName()));
    }
    return true;
}

void deleteLastTimeStep(const CollisionGroupsMap& groups)
{
    for (const auto& [model, ofModel] : groups)
        ofModel->deleteTimestep(ofModel->getCollisionTimes() - 1);
}

} // namespace zeb::trajectory
