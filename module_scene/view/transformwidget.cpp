#include "module_scene/view/transformwidget.h"

#include "kernel/gui/wheelguard.h"
#include "kernel/main/overseer.h"

#include <QFormLayout>
#include <QSlider>

namespace zeb::gui {

TransformWidget::TransformWidget(zeb::main::ParameterSet* set)
{
    auto* const layout = new QFormLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    const char* const keys[] = {"wheelspeed", "leftrightspeed", "rightspeed", "midspeed"};
    auto parameter = set->getParameterList().begin();
    for (const char* const key : keys) {
        zeb::main::AbstractParameter* const speed = *parameter++;
        auto* const slider = new QSlider(Qt::Horizontal);
        slider->setRange(1, 200);
        slider->setValue(zebSettings()->value(QString("settings/") + key, 100).toInt());
        guardWheel(slider);

        const auto store = [speed](int value) { speed->castString(QString::number(value)); };
        store(slider->value());
        connect(slider, &QSlider::valueChanged, this, store);
        layout->addRow(speed->getParameterName(), slider);
    }
}

} // namespace zeb::gui
