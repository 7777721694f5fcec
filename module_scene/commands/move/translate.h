#pragma once

#include "module_scene/commands/movecommand.h"

namespace zeb::commands::scene {

/// Moves an element by a vector or to a position, both in the user's lengths.
class Translate : public MoveCommand
{
public:
    static const QString CommandName;

    Translate();

    /// The name is written as it is given, so quote it.
    static QString buildCommandString(const QString& element, double x, double y, double z, bool absolute);

    void execute() override;
};

} // namespace zeb::commands::scene
