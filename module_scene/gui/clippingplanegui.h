#pragma once

#include "module_scene/elements/clippingplane.h"
#include "module_scene/gui/propertypanel.h"

#include <map>

class QCheckBox;
class QVBoxLayout;

namespace zeb::gui {

/// The properties of a clipping plane: whether cuts are closed, and each model's colour for that.
class ClippingPlaneGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit ClippingPlaneGUI(zeb::scene::ClippingPlane* element);

private:
    class Row;
    using SceneVCGModel = zeb::scene::SceneVCGModel;

    void updateGUI() override;
    void showModels(const zeb::scene::ClippingPlane::Models& models);
    Row* addModel(const SceneVCGModel* model);
    void colorChanged(const QColor& color, const SceneVCGModel* model);

    zeb::scene::ClippingPlane* mp_Element;
    QCheckBox* mp_Coloring;
    QVBoxLayout* mp_Rows;
    /// The addresses are only compared: a row does not keep its model alive.
    std::map<const SceneVCGModel*, Row*> m_Rows;
    Refresher::Watch m_SceneWatch;
};

} // namespace zeb::gui
