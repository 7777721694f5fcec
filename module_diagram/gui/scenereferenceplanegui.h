#pragma once

#include "module_diagram/scenereferenceplane.h"
#include "module_scene/gui/propertypanel.h"

class QCheckBox;

namespace zeb::gui {
class QColorFrame;
}

namespace zeb::gui::diagram {

/// The colour of the reference plane, and what is drawn with it.
class SceneReferencePlaneGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit SceneReferencePlaneGUI(zeb::scene::diagram::SceneReferencePlane* plane);

private:
    using Plane = zeb::scene::diagram::SceneReferencePlane;
    using Getter = bool (Plane::*)() const;

    void addSwitch(const QString& text, Getter isOn, void (Plane::*set)(bool));
    void updateGUI() override;

    Plane* mp_Plane;
    QColorFrame* mp_Color;
    std::vector<std::pair<QCheckBox*, Getter>> m_Switches;
};

} // namespace zeb::gui::diagram
