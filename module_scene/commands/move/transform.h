#pragma once

#include "kernel/main/command/command.h"

namespace zeb::scene {
class SceneElement;
}

namespace zeb::commands::scene {

/// Puts an element into the place that a matrix gives.
class Transform : public zeb::main::Command
{
public:
    static const QString CommandName;

    Transform();

    /// The command string that brings the element to where it is now.
    static QString getCommandString(const zeb::scene::SceneElement* element);
    /// The command for an element that has been moved already, if need be with its pivot: it stands for the move in
    /// macros, and running it changes nothing. The caller owns it.
    static Transform* getTransformCommand(const zeb::scene::SceneElement* element, bool withOrigin = false);

    void execute() override;

private:
    bool m_Applies = true;
};

} // namespace zeb::commands::scene
