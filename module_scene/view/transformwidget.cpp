/*
 * Builds one slider per mouse speed, starting at the stored setting, and writes each movement of
 * it as text into the matching parameter.
 */
#include "module_scene/view/transformwidget.h"

#include "kernel/gui/wheelguard.h"
#include "module_scene/scenesettings.h"

#include <QFormLayout>
#include <QSlider>

namespace zeb::gui {

TransformWidget::TransformWidget(zeb::main::ParameterSet* set)
{
    auto* const layout = new QFormLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    // Settings and parameters are paired by position alone, so both lists need the same order, and
    // the set at least as many entries as MouseSpeeds.
    auto parameter = set->getParameterList().begin();
    for (const auto& setting : zeb::scene::settings::MouseSpeeds) {
        zeb::main::AbstractParameter* const speed = *parameter++;
        auto* const slider = new QSlider(Qt::Horizontal);
        slider->setRange(1, 200);
        slider->setValue(setting.read());
        guardWheel(slider);

        const auto store = [speed](int value) { speed->castString(QString::number(value)); };
        // valueChanged comes only with a change, so the starting value is stored by hand.
        store(slider->value());
        connect(slider, &QSlider::valueChanged, this, store);
        layout->addRow(speed->getParameterName(), slider);
    }
}

} // namespace zeb::gui
