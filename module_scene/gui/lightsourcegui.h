#pragma once

#include "kernel/gui/qcolorframe.h"
#include "module_scene/lightsource.h"

#include <QDockWidget>
#include <QSlider>
#include <QVBoxLayout>

#include <functional>

namespace zeb::gui {

/// Colour and spread angle of a light.
class LightSourceGUI : public QWidget
{
    Q_OBJECT
public:
    explicit LightSourceGUI(zeb::scene::LightSource* element);

    /// The dock that holds the panel.
    QDockWidget* getWidget() const { return mp_Dock; }

private:
    void addColorRow();
    /// A slider and a field that show the same number.
    QSlider* addSlider(int maximum, int value, const std::function<void(int)>& change);
    QColor getColor() const;

    zeb::scene::LightSource* mp_Element;
    QVBoxLayout* mp_Layout;
    QColorFrame* mp_ColorFrame;
    QSlider* mp_Channels[3];
    QDockWidget* mp_Dock;
};

} // namespace zeb::gui
