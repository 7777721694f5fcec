#pragma once

#include "module_trajectory/gui/setuppanel.h"
#include "module_trajectory/results/moverchoice.h"

class QComboBox;

namespace zeb::gui::trajectory {

/// Sets up and starts a run along the path points, for a model or group that the user chooses.
class SetupPathGUI : public SetupPanel
{
    Q_OBJECT
public:
    SetupPathGUI();

private:
    void updateGUI() override;
    void startPressed() override;
    void updateFocusElements();
    zeb::trajectory::ElementHandle getCurrentElement() const;

    zeb::trajectory::MoverChoice m_Choice;
    QComboBox* const mp_FocusElements;
    /// The elements of the entries, in their order.
    std::vector<ShownElement<>> m_Offered;
};

} // namespace zeb::gui::trajectory
