#pragma once

#include "kernel/main/usersettings.h"

#include <QColor>

/// What the user has chosen for this module.
namespace zeb::scene::settings {

using zeb::main::UserSetting;

/// Lengths are shown in millimetres, and not in inches.
inline constexpr zeb::main::NumberedSwitch MetricSystem{{"settings/metricsystem", true}};

/// Stands in the file by its name.
struct NamedColor : UserSetting<QString>
{
    using Type = QColor;

    /// Invalid when the name is.
    QColor read() const { return QColor(UserSetting::read()); }
    void write(const QColor& color) const { UserSetting::write(color.name()); }
};
/// Behind the scene in all views.
inline const NamedColor BackgroundColor{{"settings/scenedefaultbackgroundcolor", "#4c4c4c"}};
/// How large selected points are drawn.
inline constexpr UserSetting<double> PointRadius{"settings/pointradius", 1.0};
/// For colour-filter glasses; 0 for none.
inline constexpr UserSetting<int> StereoMode{"settings/stereomode", 0};
inline constexpr UserSetting<double> StereoDisparity{"settings/stereodisparity", 0.6f};

/// How fast the wheel, both buttons together, the right and the middle button move things, in percent.
inline constexpr UserSetting<int> MouseSpeeds[] = {{"settings/wheelspeed", 100},
                                                   {"settings/leftrightspeed", 100},
                                                   {"settings/rightspeed", 100},
                                                   {"settings/midspeed", 100}};

} // namespace zeb::scene::settings
