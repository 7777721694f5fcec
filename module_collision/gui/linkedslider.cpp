#include "module_collision/gui/linkedslider.h"

#include <QKeyEvent>

namespace zeb::gui::collision {

namespace {

/// Calls the function after Enter and after a click, while the spin box says that the models have left the step.
class AnotherChoice : public QObject
{
public:
    AnotherChoice(QSlider& slider, QSpinBox& spinBox, std::function<void(int)> choose)
        : QObject(&spinBox)
        , m_SpinBox(spinBox)
        , m_Choose(std::move(choose))
    {
        slider.installEventFilter(this);
        spinBox.installEventFilter(this);
    }

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        const bool isSpinBox = watched == &m_SpinBox;
        const int key = isSpinBox && event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
        const bool isChoice =
            isSpinBox ? key == Qt::Key_Return || key == Qt::Key_Enter : event->type() == QEvent::MouseButtonRelease;
        // Another number may come of the same event, and is chosen by itself.
        if (isChoice && m_SpinBox.isEnabled())
            QMetaObject::invokeMethod(
                this,
                [this, before = m_SpinBox.value()] {
                    if (m_SpinBox.value() == before && !m_SpinBox.suffix().isEmpty())
                        m_Choose(before);
                },
                Qt::QueuedConnection);
        return false;
    }

private:
    QSpinBox& m_SpinBox;
    const std::function<void(int)> m_Choose;
};

} // namespace

LinkedSlider::LinkedSlider(const QString& name, const std::function<void(int)>& changed)
{
    slider->setObjectName(name);
    spinBox->setObjectName(name + "Box");
    spinBox->setAlignment(Qt::AlignRight);
    // On the way to 54, nobody wants to see step 5.
    spinBox->setKeyboardTracking(false);
    // The layout stays still while steps are added, and when the models leave one.
    spinBox->setMinimumWidth(17 * spinBox->fontMetrics().averageCharWidth());
    QObject::connect(slider, &QSlider::valueChanged, spinBox, &QSpinBox::setValue);
    QObject::connect(spinBox, qOverload<int>(&QSpinBox::valueChanged), slider, &QSlider::setValue);
    QObject::connect(slider, &QSlider::valueChanged, slider, changed);
    new AnotherChoice(*slider, *spinBox, changed);
}

void LinkedSlider::show(int value, int maximum, bool isEnabled)
{
    const QSignalBlocker sliderBlocker(slider);
    const QSignalBlocker boxBlocker(spinBox);
    slider->setEnabled(isEnabled);
    spinBox->setEnabled(isEnabled);
    slider->setMaximum(maximum);
    slider->setValue(value);
    // Either call replaces what the user is typing.
    if (spinBox->maximum() != maximum)
        spinBox->setMaximum(maximum);
    spinBox->showValue(value);
}

void LinkedSlider::showStep(unsigned long step, unsigned long count, bool isLeft, bool isEnabled)
{
    show(count > 0 ? int(std::min(step, count - 1)) : 0, count > 0 ? int(count - 1) : 0, count > 0 && isEnabled);
    // Replaces what is being typed, too.
    if (const QString suffix = isLeft && count > 0 ? QObject::tr(" (left)") : QString(); spinBox->suffix() != suffix)
        spinBox->setSuffix(suffix);
}

} // namespace zeb::gui::collision
