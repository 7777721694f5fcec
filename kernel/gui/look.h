#pragma once

namespace zeb::gui {

/// Gives the application its style and colours, the same on every desktop.
void installLook();

} // namespace zeb::gui
