/*
 * Copies the open project's stored settings into one plain struct, which later changes to the
 * project no longer reach.
 */
#include "module_trajectory/search/trajectorysettings.h"

namespace zeb::trajectory {

TrajectorySettings TrajectorySettings::read()
{
    TrajectorySettings values;
    values.approximation = settings::Approximation.read();
    values.approximationValue = settings::ApproximationValue.read();
    values.deflectAngleLimitation = settings::DeflectAngleLimitation.read();
    // Dividing by 180.0 keeps the fraction: 72 degrees become about 1.257 radians, where
    // whole-number division would give 0.
    values.deflectAngleAllowed = settings::DeflectAngleAllowed.read() / 180.0 * M_PI;
    values.smallestPossible = settings::SmallestPossible.read();
    values.breakFree = settings::BreakFree.read();
    values.degreeSteps = settings::DegreeSteps.read();
    values.degreeMax = settings::DegreeMax.read();
    values.allowSkipping = settings::AllowSkipping.read();
    values.allowProperMotion = settings::AllowProperMotion.read();
    values.checkOnlyAgainstOwnGroup = settings::CheckOnlyAgainstOwnGroup.read();
    values.allowMoveBack = settings::AllowMoveBack.read();
    // Must come after allowMoveBack is read, since its default is true and would switch stacking
    // off whatever is stored.
    values.useStackingForProperMotion = !values.allowMoveBack && settings::UseStackingForProperMotion.read();
    return values;
}

} // namespace zeb::trajectory
