#pragma once

#include "module_scene/commands/scenecommand.h"

namespace zeb::commands::scene {

/// Switches a property of the focused element. A tool bar button and an entry in the context menu of
/// the scene tree show its state, whatever changes it.
class ToggleCommand : public SceneCommand
{
public:
    void execute() override;

protected:
    struct Look
    {
        const char* name;
        QString description;
        const char* icon;
        const char* shortcut;
        int toolBarPosition;
        int contextMenuPosition;
        unsigned long shownEvent;
        unsigned long hiddenEvent;
    };

    explicit ToggleCommand(const Look& look);

    virtual void toggle(zeb::scene::SceneElement& element) = 0;
    /// Whether the entries are checked, and their text, for this element or none.
    virtual void showState(const zeb::scene::SceneElement* element) = 0;
    void updateText(const QString& text);
    void focusChanged() override;

private:
    void propertyChanged(const zeb::main::Event* event);
};

} // namespace zeb::commands::scene
