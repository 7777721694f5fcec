#pragma once

class QWidget;

namespace zeb::gui {

/// Scrolling through a form must not change the values on the way: the widget leaves the mouse
/// wheel to what it lies on, until the user has clicked into it.
void guardWheel(QWidget* widget);

} // namespace zeb::gui
