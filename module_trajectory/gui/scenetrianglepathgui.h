/*
 * Declares a panel that edits the two radii and two apex angles of one path, each with a slider
 * and a number, and the display of its spheres. The constructor builds the controls, and
 * updateGUI() copies the path's values into them.
 */
#pragma once

#include "kernel/gui/typedfield.h"
#include "module_scene/gui/propertypanel.h"
#include "module_trajectory/elements/scenetrianglepath.h"

#include <functional>

class QCheckBox;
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
    using Setter = std::function<void(Path*, double)>;

    QWidget* createLimits();
    DecimalField* addLimit(QGridLayout& layout, const QString& label, const QString& toolTip, int maximum,
                           const Setter& set);
    QWidget* createOptions();
    void enableRadiusVisible();
    void updateGUI() override;

    Path* mp_Path;
    // Radii are in the user's unit, angles in degrees.
    DecimalField* mp_RadiusOne = nullptr;
    DecimalField* mp_RadiusTwo = nullptr;
    DecimalField* mp_ApexFrom = nullptr;
    DecimalField* mp_ApexTo = nullptr;
    QCheckBox* mp_RadiusVisible;
    QColorFrame* mp_Color;
};

} // namespace zeb::gui::trajectory
