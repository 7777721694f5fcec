#pragma once

#include "module_scene/linessceneelement.h"

#include <QDockWidget>

namespace zeb::gui {

/// Colour and width of a line.
class LinesSceneElementGUI : public QWidget
{
    Q_OBJECT
public:
    explicit LinesSceneElementGUI(zeb::scene::LinesSceneElement* element);

    /// The dock that holds the panel.
    QDockWidget* getWidget() const { return mp_Dock; }

private:
    QDockWidget* mp_Dock;
};

} // namespace zeb::gui
