#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"
#include "module_scene/tree/sceneelement.h"

#include <mutex>

namespace zeb::commands::scene {

/// The base of commands that work on the focused element, or whose entries show a state.
class SceneCommand : public zeb::main::Command
{
public:
    SceneCommand(zeb::main::CommandDescriptor* descriptor, zeb::main::CommandGUIDescriptor* entry);
    ~SceneCommand() override;

    /// The host's copy with the same focused element; null, and an error, when the host makes none.
    zeb::main::Command* clone() const override;

    // All entries of the command. Any thread.
    virtual void setCheckable(bool checkable);
    virtual void setChecked(bool checked);

protected:
    /// Comes after the focus has moved to another element or to none, on the thread that moved it.
    virtual void focusChanged() = 0;
    /// The handle keeps the element from going while it is worked with; null without a focus.
    zeb::util::ZPointer<zeb::scene::SceneElement> getFocusedElement() const;

private:
    void sceneElementFocused(const zeb::main::Event* event);

    mutable std::mutex m_Mutex;
    zeb::util::ZPointer<zeb::scene::SceneElement> mp_FocusedElement;
};

} // namespace zeb::commands::scene
