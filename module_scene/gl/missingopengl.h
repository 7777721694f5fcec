#pragma once

class QOpenGLWidget;
class QWidget;

namespace zeb::gui {

/// What stands in a window for a view: the view itself or, on a display without OpenGL, a text that says so.
///
/// Qt stops drawing the whole window when OpenGL gives no context to a view in it. So the view then stays out of every
/// window, where it can still be asked, and dies with the text.
QWidget* getShownWidget(QOpenGLWidget* view);

} // namespace zeb::gui
