#pragma once

#include "kernel/main/command/command.h"

namespace zeb::commands::collision {

/// Hangs a drawing of its sphere octree under every selected model. A developer's tool: it is not registered.
class ShowOctree : public zeb::main::Command
{
public:
    static const QString CommandName;

    ShowOctree();
    void execute() override;
};

} // namespace zeb::commands::collision
