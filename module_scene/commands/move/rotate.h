#pragma once

#include "module_scene/commands/movecommand.h"

namespace zeb::commands::scene {

/// Turns an element about an axis through its position, further or to an orientation.
///
/// Angles count against the right-handed sense: 90° about z bring x to -y. Macros rely on it.
class Rotate : public MoveCommand
{
public:
    static const QString CommandName;

    Rotate();

    /// The angle is in degrees. The name is written as it is given, so quote it.
    static QString buildCommandString(const QString& element, double x, double y, double z, double angle,
                                      bool absolute);
    /// About the sum of the chosen axes.
    static QString buildCommandString(const QString& element, bool x, bool y, bool z, double angle, bool absolute);

    void execute() override;
};

} // namespace zeb::commands::scene
