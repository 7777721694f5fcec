#pragma once

#include "module_scene/commands/scenecommand.h"

namespace zeb::commands::scene {

/// Shifts the geometry of the focused element against the point that it is placed by and turns about.
class OriginTranslate : public SceneCommand
{
public:
    static const QString CommandName;

    OriginTranslate();

    /// The command string that gives the focused element the origin position of this one.
    static QString getCommandString(const zeb::scene::SceneElement& element);

    void execute() override;

protected:
    void focusChanged() override;
};

} // namespace zeb::commands::scene
