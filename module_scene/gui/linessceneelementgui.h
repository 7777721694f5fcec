/*
 * Declares a panel that changes one line element directly and reads it again at each refresh.
 */
#pragma once

#include "module_scene/elements/linessceneelement.h"
#include "module_scene/gui/propertypanel.h"

class QSpinBox;

namespace zeb::gui {

class QColorFrame;

/// Colour and width of a line.
class LinesSceneElementGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit LinesSceneElementGUI(zeb::scene::LinesSceneElement* element);

private:
    void updateGUI() override;

    zeb::scene::LinesSceneElement* mp_Element;
    QColorFrame* mp_Color;
    // The slider beside it needs no member, because it follows this field.
    QSpinBox* mp_Width;
};

} // namespace zeb::gui
