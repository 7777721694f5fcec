#pragma once

#include "kernel/gui/typedfield.h"

#include <QSlider>

#include <functional>

namespace zeb::gui::collision {

/// A slider and a spin box that show one number from 0 up. Their owner puts them into its layout.
class LinkedSlider
{
public:
    /// The function is called when the user has changed the number. The name is the slider's object name.
    LinkedSlider(const QString& name, const std::function<void(int)>& changed);

    /// Does not call the function.
    void show(int value, int maximum, bool isEnabled);
    /// Shows a time step out of so many, and whether the models have left it. Then Enter or a click choose it anew, and
    /// call the function as well. Disabled when there are none.
    void showStep(unsigned long step, unsigned long count, bool isLeft = false, bool isEnabled = true);

    QSlider* const slider = new QSlider(Qt::Horizontal);
    zeb::gui::IntegerField* const spinBox = new zeb::gui::IntegerField;
};

} // namespace zeb::gui::collision
