#include "module_scene/gui/linessceneelementgui.h"

#include "kernel/gui/qcolorframe.h"
#include "module_scene/gui/elementdock.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSlider>
#include <QSpinBox>

namespace zeb::gui {

LinesSceneElementGUI::LinesSceneElementGUI(zeb::scene::LinesSceneElement* element)
{
    auto* const color = new QColorFrame(element->getColor());
    connect(color, &QColorFrame::colorSelected, this, [element](const QColor& chosen) { element->setColor(chosen); });
    auto* const colorRow = new QHBoxLayout;
    colorRow->addWidget(new QLabel(tr("Color:")));
    colorRow->addStretch();
    colorRow->addWidget(color);

    const int width = static_cast<int>(element->getWidth());
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setRange(1, 10);
    slider->setValue(width);
    auto* const number = new QSpinBox;
    number->setRange(1, 10);
    number->setValue(width);
    connect(slider, &QSlider::valueChanged, number, &QSpinBox::setValue);
    const auto valueChanged = QOverload<int>::of(&QSpinBox::valueChanged);
    connect(number, valueChanged, slider, &QSlider::setValue);
    connect(number, valueChanged, this, [element](int value) { element->setWidth(value); });
    auto* const widthRow = new QHBoxLayout;
    widthRow->addWidget(new QLabel(tr("Line width:")));
    widthRow->addWidget(slider);
    widthRow->addWidget(number);

    auto* const layout = new QVBoxLayout(this);
    layout->addLayout(colorRow);
    layout->addLayout(widthRow);
    layout->addStretch();
    mp_Dock = createElementDock(tr("Lines"), this);
}

} // namespace zeb::gui
