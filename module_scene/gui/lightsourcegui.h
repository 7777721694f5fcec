#pragma once

#include "module_scene/elements/lightsource.h"
#include "module_scene/gui/propertypanel.h"

class QSlider;
class QVBoxLayout;

namespace zeb::gui {

class QColorFrame;

/// Colour and spread angle of a light.
class LightSourceGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit LightSourceGUI(zeb::scene::LightSource* element);

private:
    void addColorRow();
    /// A slider and a field that show the same number.
    QSlider* addSlider(const QString& name, int maximum, const std::function<void(int)>& change);
    void updateGUI() override;

    zeb::scene::LightSource* mp_Element;
    QVBoxLayout* mp_Layout;
    QColorFrame* mp_ColorFrame;
    QSlider* mp_Channels[3];
    QSlider* mp_Spread;
};

} // namespace zeb::gui
