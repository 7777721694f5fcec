/*
 * Declares the panel that ties one fitting line to a label, a colour frame and a spin box;
 * updateGUI() is the hook it overrides from PropertyPanel.
 */
#pragma once

#include "module_fittingtools/scenefittingline.h"
#include "module_scene/gui/propertypanel.h"

class QLabel;
class QSpinBox;

namespace zeb::gui {
class QColorFrame;
}

namespace zeb::gui::fittingtools {

/// Length, colour and width of a fitting line.
class SceneFittingLineGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit SceneFittingLineGUI(zeb::scene::fittingtools::SceneFittingLine* line);

private:
    void updateGUI() override;
    QLayout* createWidthRow();

    zeb::scene::fittingtools::SceneFittingLine* mp_Line;
    QLabel* mp_Length;
    QColorFrame* mp_Color;
    QSpinBox* mp_Width;
};

} // namespace zeb::gui::fittingtools
