#pragma once

class QEvent;

namespace zeb::diagram {

/// Keeps a key that is typed into a report from starting a command on the scene, which is out of sight. Left alone are
/// the few keys that mean the same everywhere: to quit, to close the window and to save the project. Call it from
/// QWidget::event(), and go on there unless it returns true.
bool claimKey(QEvent* event);

} // namespace zeb::diagram
