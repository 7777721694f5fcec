#pragma once

#include "module_scene/commands/togglecommand.h"

namespace zeb::commands::scene {

class HideSceneElement : public ToggleCommand
{
public:
    static const char* const CommandName;

    HideSceneElement();

protected:
    /// For several selected elements each on its own.
    void toggle(zeb::scene::SceneElement& element) override;
    void showState(const zeb::scene::SceneElement* element) override;
};

} // namespace zeb::commands::scene
