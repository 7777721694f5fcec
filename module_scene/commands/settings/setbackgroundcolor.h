#pragma once

#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"

namespace zeb::commands::scene {

/// Sets the colour behind the scene in all views.
class SetBackgroundColor : public zeb::main::SettingsCommand
{
public:
    /// Replaces a stored text that names no colour.
    SetBackgroundColor();

    void execute() override;

private:
    void store(const QString& color);

    zeb::main::QColorParameterPanelFactory m_ColorPanelFactory;
    zeb::main::AbstractParameter* const mp_Color;
};

} // namespace zeb::commands::scene
