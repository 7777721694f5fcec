#pragma once

#include "module_scene/commands/togglecommand.h"

namespace zeb::commands::scene {

class HideSceneElement : public ToggleCommand
{
public:
    static const char* const CommandName;
    static const QString HideText;
    static const QString ShowText;
    /// For several selected elements.
    static const QString UnknownText;

    HideSceneElement();

protected:
    /// For several selected elements each on its own.
    void toggle(zeb::scene::SceneElement& element) override;
    void showState(const zeb::scene::SceneElement* element) override;
};

} // namespace zeb::commands::scene
