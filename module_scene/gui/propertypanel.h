#pragma once

#include "module_scene/gui/refresher.h"

#include <QDockWidget>

#include <optional>

namespace zeb::gui {

/// The properties of one element, in a dock of their own that is hidden until the user asks for it.
///
/// The element may die on any thread, some time before the panel. Its type calls announceDeletion()
/// first in its destructor; from then on neither updateGUI() nor a slot of edit() is called.
class PropertyPanel : public QWidget
{
    Q_OBJECT
public:
    ~PropertyPanel() override;

    /// Owns the panel.
    QDockWidget* getDockWidget() const { return mp_Dock; }

protected:
    PropertyPanel(zeb::scene::SceneElement* element, const QString& title);

    /// Comes by itself a moment after the element has changed; constructors call it last.
    void refresh();

    /// Connects a control to a function that uses the element. Controls are coarser than the values
    /// they show, so what a refresh does to them is not passed on.
    template <class Control, class Sender, class Value, class... Rest, class Slot>
    void edit(Control* control, void (Sender::*signal)(Value, Rest...), Slot slot)
    {
        connect(control, signal, &*m_Connections, [this, slot](Value value) {
            if (!m_IsRefreshing)
                slot(value);
        });
    }

    Refresher m_Refresher;

private:
    /// Shows the element as it is now.
    virtual void updateGUI() = 0;
    void elementDies(const zeb::main::Event* event);

    QDockWidget* mp_Dock;
    bool m_IsRefreshing = false;
    // Both end with the element.
    std::optional<Refresher::Watch> m_Watch;
    std::optional<QObject> m_Connections{std::in_place};
};

} // namespace zeb::gui
