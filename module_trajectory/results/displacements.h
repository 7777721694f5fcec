#pragma once

#include "module_trajectory/results/steplist.h"
#include "module_trajectory/results/steptypes.h"

/// Which members of groups stand displaced by a run. That outlives the steps of the run, and the members are recognised
/// by how they stand to each other, wherever their group has gone since. What the user has placed himself is none.
///
/// Any thread.
namespace zeb::trajectory {

/// For every new result. In its first step all are at home that did not stand displaced already.
void noteDisplacements(const StepList<Poses>& steps);
/// The same for models that stand so far from home now.
void noteDisplacements(const DeltaMap& present);
/// Where they stand now is their home.
void acceptDisplacements();

/// How far from home those are that stand displaced, in the scene's axes.
DeltaMap findDisplaced();
/// The same, as far as these steps alone tell.
DeltaMap findDisplaced(const StepList<Poses>& steps);

} // namespace zeb::trajectory
