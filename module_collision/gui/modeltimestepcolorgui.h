#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/tree/sceneelement.h"

#include <QDockWidget>
#include <QPointer>

namespace zeb::gui::collision {

/// A dock in which the user switches the overlay colours of one model on and off, and picks them step by step.
/// It closes when a calculation begins, and destroys itself when any element leaves the scene.
class ModelTimestepColorGui : public QObject
{
public:
    explicit ModelTimestepColorGui(const zeb::scene::SceneElement& model);
    ~ModelTimestepColorGui() override;

    /// Builds the dock unless there is one, and shows it.
    void openDockWidget();
    /// Destroys the dock; it can be opened again.
    void close();

private:
    class Panel;

    void elementRemoved(const zeb::main::Event* event);
    void lockCollisionTools(const zeb::main::Event* event);

    /// A serial number.
    const std::uint64_t m_Model;
    QPointer<QDockWidget> mp_Dock;
};

} // namespace zeb::gui::collision
