#pragma once

#include "module_scene/commands/scenecommand.h"

namespace zeb::commands::scene {

/// Shifts the geometry of the focused element against the point that it is placed by and turns about.
class OriginTranslate : public SceneCommand
{
public:
    static const QString CommandName;

    OriginTranslate();

    void execute() override;

protected:
    void focusChanged() override;
};

} // namespace zeb::commands::scene
