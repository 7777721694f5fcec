#pragma once

#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/gui/propertypanel.h"

class QCheckBox;
class QRadioButton;

namespace zeb::gui {
class QColorFrame;
}

namespace zeb::gui::fittingtools {

/// The colours of a fitting plane, what is shown of it, and how its normal is read.
class SceneFittingPlaneGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit SceneFittingPlaneGUI(zeb::scene::fittingtools::SceneFittingPlane* plane);

private:
    void updateGUI() override;

    zeb::scene::fittingtools::SceneFittingPlane* mp_Plane;
    QColorFrame* mp_PlaneColor;
    QColorFrame* mp_AreaColor;
    QCheckBox* mp_ShowPlane;
    QCheckBox* mp_ShowArea;
    QCheckBox* mp_Inverted;
    QRadioButton* mp_LeftAligned;
    QRadioButton* mp_RightAligned;
};

} // namespace zeb::gui::fittingtools
