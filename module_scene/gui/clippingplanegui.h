#pragma once

#include "module_scene/clippingplane.h"

#include <QDockWidget>
#include <QVBoxLayout>

namespace zeb::gui {

/// The properties of a clipping plane: whether cuts are closed, and each model's colour for that.
/// Goes with its dock.
class ClippingPlaneGUI : public QObject
{
    Q_OBJECT
public:
    explicit ClippingPlaneGUI(zeb::scene::ClippingPlane* element);

    QDockWidget* getWidget() const { return mp_Dock; }
    /// A row for each model. From any thread, and without waiting.
    void showModels(const zeb::scene::ClippingPlane::Models& models);

private:
    void addRow(const zeb::util::ZPointer<zeb::scene::SceneVCGModel>& model);

    QDockWidget* mp_Dock;
    QVBoxLayout* mp_Rows;
};

} // namespace zeb::gui
