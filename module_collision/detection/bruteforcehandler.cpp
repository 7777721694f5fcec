#include "module_collision/detection/bruteforcehandler.h"

#include "module_collision/detection/collisiontypes.h"
#include "module_collision/state/watchedelements.h"

namespace zeb::collision::handler::bruteforce {

namespace {

const bool m_registered = CollisionTypes::registerAlgorithm<BruteForceHandler>("bruteforce");

} // namespace

void BruteForceHandler::detect(const DetectionRequest& request, const CollisionGroupsMap& groups)
{
    emit textUpdate(QStringLiteral("bruteforce calculation"));
    deliver(request, groups);
    emit textUpdate(QStringLiteral("cleaning up"));
}

ContactSearch BruteForceHandler::createSearch(const DetectionRequest& request) const
{
    return ContactSearch(request, ContactSearch::AllUnits);
}

void BruteForceHandlerTh::calculate(const ElementHandle& mover, const zeb::scene::SceneElement::List& models,
                                    const CollisionGroupsMap& groups, const ElementMatrixMap& matrices)
{
    if (models.size() < 2)
        return;
    emit textUpdate(QStringLiteral("starting bruteforce calculation"));
    GroupBindingMap byModel, byUnit;
    bindEachToItself({models.begin(), models.end()}, byModel, byUnit);
    calculateCollision(mover, byModel, byUnit, groups, matrices);
}

} // namespace zeb::collision::handler::bruteforce
