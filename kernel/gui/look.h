#pragma once

#include <QSize>

namespace zeb::gui {

/// Gives the application its style and colours, the same on every desktop. From then on every text in a label, tool tip
/// or message box is plain, as it may hold names from files: a label with rich text of the program's own says so
/// itself, with setTextFormat().
void installLook();

/// For a length that has so many pixels on a usual screen: where texts are larger, it is too.
int scaleWithTexts(int pixels);
/// The same for icons.
QSize getIconSize(int pixels);
/// For windows that need so much room on a usual screen. Never larger than the screen.
QSize getWindowSize(int width, int height);

} // namespace zeb::gui
