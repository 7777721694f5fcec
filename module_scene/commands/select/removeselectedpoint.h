#pragma once

namespace zeb::commands::scene {

/// For a window that takes the picked points: it removes them by commands of the user, so that the replay of a macro
/// leaves none behind either.
void takeAwaySelectedPoints();

} // namespace zeb::commands::scene
