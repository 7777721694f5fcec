#pragma once

#include "module_trajectory/search/walk.h"

namespace zeb::indentation {

/// Brings a model of a group nearer to what it faces, by the steps of its proper motion, until the next one would hit
/// something or leave its radius. With contacts in the first time step it follows their mean normal, otherwise it
/// heads for the nearest model outside its group. The contacts of the group at the end become one more time step.
///
/// The request's mover is the model; its maps are those of the whole scene. For a thread that holds a JobRun.
/// False when the model has not moved; the log tells when it could not even try.
bool converge(const zeb::trajectory::WalkRequest& request);

} // namespace zeb::indentation
