#pragma once

#include "kernel/main/command/command.h"
#include "module_scene/tree/sceneelement.h"

namespace zeb::commands::scene {

/// Puts the children of an element into a new order.
class ReorderChilds : public zeb::main::Command
{
public:
    static const char* const CommandName;

    ReorderChilds();
    void execute() override;

    /// Quotes the names that need it.
    static QString buildCommand(const zeb::util::ZPointer<zeb::scene::SceneElement>& parent,
                                const zeb::scene::SceneElement::List& order);
};

} // namespace zeb::commands::scene
