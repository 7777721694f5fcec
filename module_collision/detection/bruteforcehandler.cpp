/*
 * Registers an algorithm that differs from its base class in what it searches: detect() wraps the
 * inherited deliver() in two progress texts, and deliver() calls back createSearch(), which asks
 * for all units.
 */
#include "module_collision/detection/bruteforcehandler.h"

#include "module_collision/detection/collisiontypes.h"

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

} // namespace zeb::collision::handler::bruteforce
