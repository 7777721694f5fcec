/*
 * Takes a snapshot of what a detection depends on, then resolves the movers into the set of models
 * that move. Units are looked up first, and single models only for members of a selection. From
 * that set follows whether all units must be tested and whether the move can change a contact at
 * all.
 */
#include "module_collision/detection/detectionrequest.h"

#include "module_collision/collisionsettings.h"
#include "module_collision/handler.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/userlengths.h"

using zeb::mesh::contact::Adjacency;

namespace zeb::collision {

namespace {

/// False when the map does not know the element.
bool addModelsOf(const ElementHandle& element, const GroupBindingMap& bindings, ElementSet& models)
{
    const auto found = bindings.find(element);
    if (found == bindings.end())
        return false;
    models.insert(found->second->begin(), found->second->end());
    return true;
}

} // namespace

double getSceneCollisionDistance()
{
    return zeb::scene::toSceneLength(*zeb::scene::_GlobalScene(), settings::Distance.read());
}

double getModelCollisionDistance()
{
    return settings::Distance.read() / zeb::scene::_GlobalScene()->getMeasuring();
}

DetectionRequest::DetectionRequest(const ElementSet& movers, const GroupBindingMap& byModel, GroupBindingMap units,
                                   ElementMatrixMap placements)
    : byUnit(std::move(units))
    , matrices(std::move(placements))
    , testsAllUnits(movers.size() > 1)
    , hasSeveralModels(byModel.size() > 1)
    , distance(getSceneCollisionDistance())
    , adjacency(CollisionGroups::usesFaceAdjacency() ? Adjacency::Edge : Adjacency::Vertex)
    , generation(Handler::getInstance()->getGeneration())
{
    for (const ElementHandle& mover : movers) {
        if (!dynamic_cast<const zeb::scene::MultipleElementsSelection*>(mover.get())) {
            isMoverKnown &= addModelsOf(mover, byUnit, movingModels);
            continue;
        }
        ElementSet selected;
        // A member that is no unit adds all models bound to it to the moving ones, but only itself
        // to the selected ones. If A is selected and bound to {A, B}, two models move and one is
        // selected, so 1 < 2 and all units are tested.
        for (const ElementHandle& member : mover->getChilds())
            if (addModelsOf(member, byUnit, movingModels))
                addModelsOf(member, byUnit, selected);
            else if (addModelsOf(member, byModel, movingModels))
                selected.insert(member);
        testsAllUnits |= selected.size() < movingModels.size();
    }
    movesAllModels = hasSeveralModels && !testsAllUnits && movingModels.size() == byModel.size();
}

} // namespace zeb::collision
