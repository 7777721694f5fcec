#pragma once

#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"

namespace zeb::commands::scene {

/// Chooses whether the views draw for colour-filter glasses, and how far apart the two images are.
class SetStereoMode : public zeb::main::SettingsCommand
{
public:
    /// Replaces stored values that are not valid.
    SetStereoMode();

    /// Empty for a number that is no mode.
    QString getStereoModeName(int mode) const;

    void execute() override;

private:
    void storeMode(int mode);
    void storeDisparity(double disparity);

    const std::map<QString, int> m_StereoModes;
    zeb::main::ComboBoxParameterPanelFactory m_ModePanelFactory;
    zeb::main::SliderParameterPanelFactory m_DisparityPanelFactory;
    zeb::main::AbstractParameter* const mp_Mode;
    zeb::main::AbstractParameter* const mp_Disparity;
};

} // namespace zeb::commands::scene
