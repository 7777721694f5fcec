#pragma once

#include "kernel/events/eventhandler.h"

namespace zeb::events {

/// A CalculationTurn has begun, or is over.
inline const unsigned long CALCULATION_STARTED = EventHandler::addEvent("Global", "CALCULATION_STARTED");
inline const unsigned long CALCULATION_ENDED = EventHandler::addEvent("Global", "CALCULATION_ENDED");

} // namespace zeb::events

namespace zeb::main {

/// Whether some command holds a CalculationTurn.
bool isCalculating();

} // namespace zeb::main
