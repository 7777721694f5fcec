#include "module_collision/gui/linkedslider.h"

namespace zeb::gui::collision {

LinkedSlider::LinkedSlider(const QString& name, const std::function<void(int)>& changed)
{
    slider->setObjectName(name);
    spinBox->setObjectName(name + "Box");
    spinBox->setAlignment(Qt::AlignRight);
    // On the way to 54, nobody wants to see step 5.
    spinBox->setKeyboardTracking(false);
    // The layout stays still while steps are added.
    spinBox->setMinimumWidth(12 * spinBox->fontMetrics().averageCharWidth());
    QObject::connect(slider, &QSlider::valueChanged, spinBox, &QSpinBox::setValue);
    QObject::connect(spinBox, qOverload<int>(&QSpinBox::valueChanged), slider, &QSlider::setValue);
    QObject::connect(slider, &QSlider::valueChanged, slider, changed);
}

void LinkedSlider::show(int value, int maximum, bool isEnabled)
{
    const QSignalBlocker sliderBlocker(slider);
    const QSignalBlocker boxBlocker(spinBox);
    slider->setEnabled(isEnabled);
    spinBox->setEnabled(isEnabled);
    const int minimum = std::min(value, 0);
    slider->setRange(minimum, maximum);
    slider->setValue(value);
    // Either call replaces what the user is typing.
    if (spinBox->minimum() != minimum || spinBox->maximum() != maximum) {
        spinBox->setSpecialValueText(minimum < 0 ? QStringLiteral("–") : QString());
        spinBox->setRange(minimum, maximum);
    }
    if (spinBox->value() != value)
        spinBox->setValue(value);
}

void LinkedSlider::showStep(unsigned long step, unsigned long count)
{
    show(int(step), std::max(0, int(count) - 1), count > 0);
}

} // namespace zeb::gui::collision
