#pragma once

#include "kernel/events/eventhandler.h"

/// Numbers of the events of the group "Indentation". Those of positions have a position of a grid as data, a
/// `const Vector4*` into its list, and that Grid as sender; they come on any thread and wait for no listener's panel.
namespace zeb::events {

/// A worker has taken the position.
inline const unsigned long POSITION_CALCULATION_STARTED =
    EventHandler::addEvent("Indentation", "POSITION_CALCULATION_STARTED");
/// All placements at the position have been tried.
inline const unsigned long POSITION_CALCULATION_FINISHED =
    EventHandler::addEvent("Indentation", "POSITION_CALCULATION_FINISHED");
/// A worker has given the position back untried.
inline const unsigned long POSITION_CALCULATION_UNKNOWN =
    EventHandler::addEvent("Indentation", "POSITION_CALCULATION_UNKNOWN");
/// A result at the position has been put into the scene.
inline const unsigned long POSITION_CURRENT = EventHandler::addEvent("Indentation", "POSITION_CURRENT");
/// The list of jobs has changed, or a run has ended. Without data and sender.
inline const unsigned long GRIDJOB_DONE = EventHandler::addEvent("Indentation", "GRIDJOB_DONE");

} // namespace zeb::events
