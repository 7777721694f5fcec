/*
 * Edits the colour and width of a line element. The number field is the control tied to the
 * element's width; the slider only moves the field, so one movement leads to one call of
 * setWidth(). updateGUI() likewise sets the field alone, and the slider follows through its
 * connection.
 */
#include "module_scene/gui/linessceneelementgui.h"

#include "kernel/gui/qcolorframe.h"
#include "kernel/gui/typedfield.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSlider>

namespace zeb::gui {

LinesSceneElementGUI::LinesSceneElementGUI(zeb::scene::LinesSceneElement* element)
    : PropertyPanel(element, tr("Lines"))
    , mp_Element(element)
    , mp_Color(new QColorFrame)
    , mp_Width(new IntegerField)
{
    edit(mp_Color, &QColorFrame::colorSelected, [element](const QColor& color) { element->setColor(color); });
    auto* const colorRow = new QHBoxLayout;
    colorRow->addWidget(new QLabel(tr("Color:")));
    colorRow->addStretch();
    colorRow->addWidget(mp_Color);

    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setMinimumWidth(100);
    slider->setRange(1, 10);
    slider->setPageStep(1);
    mp_Width->setRange(1, 10);
    // The signal can be overloaded for text, so the version with a number is picked by its type.
    const auto widthChanged = QOverload<int>::of(&QSpinBox::valueChanged);
    connect(slider, &QSlider::valueChanged, mp_Width, &QSpinBox::setValue);
    connect(mp_Width, widthChanged, slider, &QSlider::setValue);
    edit(mp_Width, widthChanged, [element](int width) { element->setWidth(width); });
    auto* const widthRow = new QHBoxLayout;
    widthRow->addWidget(new QLabel(tr("Line width:")));
    widthRow->addWidget(slider);
    widthRow->addWidget(mp_Width);

    auto* const layout = new QVBoxLayout(this);
    layout->addLayout(colorRow);
    layout->addLayout(widthRow);
    layout->addStretch();
    // Comes after the connections, so that the first value reaches the slider too.
    refresh();
}

void LinesSceneElementGUI::updateGUI()
{
    mp_Color->setColor(mp_Element->getColor());
    // A width of 2.7 is shown as 2 and one of 20 as 10, while the element keeps its own until the
    // user edits it.
    mp_Width->setValue(static_cast<int>(mp_Element->getWidth()));
}

} // namespace zeb::gui
