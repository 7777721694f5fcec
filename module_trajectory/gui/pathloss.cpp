/*
 * Decides whether the time steps may be replaced by telling the collision side what would be lost:
 * the path, or an empty name when none of the results holds a step with matrices.
 */
#include "module_trajectory/gui/pathloss.h"

#include "module_collision/gui/steploss.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QObject>

namespace zeb::gui::trajectory {

bool mayReplacePath(const QString& title)
{
    const auto results = zeb::trajectory::TrajectoryHandler::getInstance()->getResults();
    // Points that were only imported are still in their file.
    const bool isCalculated = std::any_of(results.begin(), results.end(),
                                          [](const auto* result) { return !result->getMatrixMapList().empty(); });
    return zeb::gui::collision::mayReplaceSteps(title, isCalculated ? QObject::tr("the path") : QString());
}

} // namespace zeb::gui::trajectory
