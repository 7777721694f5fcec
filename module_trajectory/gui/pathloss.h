#pragma once

#include <QString>

namespace zeb::gui::trajectory {

/// Before others take the place of the time steps, and so of the path: asks, unless nothing is lost by it. A path that
/// has met nothing has steps without contacts, and is a result all the same. On the application thread.
bool mayReplacePath(const QString& title);

} // namespace zeb::gui::trajectory
