#pragma once

#include "module_scene/gui/propertypanel.h"
#include "module_trajectory/elements/scenetrianglepath.h"

class QCheckBox;
class QDoubleSpinBox;
class QGridLayout;

namespace zeb::gui {
class QColorFrame;
}

namespace zeb::gui::trajectory {

/// The limits of a triangle path, and how its spheres are drawn.
class SceneTrianglePathGUI : public PropertyPanel
{
    Q_OBJECT
public:
    using Path = zeb::scene::trajectory::SceneTrianglePath;

    explicit SceneTrianglePathGUI(Path* path);

private:
    QWidget* createLimits();
    QDoubleSpinBox* addLimit(QGridLayout& layout, const QString& label, const QString& toolTip, int maximum,
                             void (Path::*set)(double));
    QWidget* createOptions();
    void enableRadiusVisible();
    void updateGUI() override;

    Path* mp_Path;
    QDoubleSpinBox* mp_RadiusOne = nullptr;
    QDoubleSpinBox* mp_RadiusTwo = nullptr;
    QDoubleSpinBox* mp_ApexFrom = nullptr;
    QDoubleSpinBox* mp_ApexTo = nullptr;
    QCheckBox* mp_RadiusVisible;
    QColorFrame* mp_Color;
};

} // namespace zeb::gui::trajectory
