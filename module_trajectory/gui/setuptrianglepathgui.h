#pragma once

#include "module_trajectory/gui/setuppanel.h"

namespace zeb::gui::trajectory {

/// Sets up and starts a run along the triangles; what moves is the owner of their path.
class SetupTrianglePathGUI : public SetupPanel
{
    Q_OBJECT
public:
    SetupTrianglePathGUI();

private:
    void updateGUI() override;
    void startPressed() override;
};

} // namespace zeb::gui::trajectory
