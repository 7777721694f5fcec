#pragma once

#include "kernel/gui/typedfield.h"
#include "module_scene/tree/measuresystem.h"

/// Fields for lengths that are kept in millimetres and shown in the user's unit.
namespace zeb::gui::trajectory {

/// All of them in millimetres. What the field is set to is no input of the user.
inline void showLength(DecimalField& field, double length, double least, double largest)
{
    const auto& system = *zeb::util::MeasureSystem::getInstance();
    if (const QString unit = ' ' + system.getMeasureExtension(); field.suffix() != unit) {
        field.setSuffix(unit);
        field.setRange(system.measure(least), system.measure(largest));
    }
    // The way to the other unit and back may cost the last digit.
    if (system.unmeasure(field.value()) != length)
        field.showValue(system.measure(length));
}

} // namespace zeb::gui::trajectory
