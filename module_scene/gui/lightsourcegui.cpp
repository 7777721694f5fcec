/*
 * Edits the colour and spread angle of a light through sliders that stand at the centre of all
 * changes. The number fields and the colour frame only set sliders; a slider's valueChanged then
 * updates its field and, through edit(), writes to the element and announces the change.
 * updateGUI() sets the sliders from the element, and edit() keeps that from being written back.
 */
#include "module_scene/gui/lightsourcegui.h"

#include "kernel/gui/look.h"
#include "kernel/gui/qcolorframe.h"
#include "kernel/gui/typedfield.h"

#include <QLabel>
#include <QSlider>
#include <QVBoxLayout>

namespace zeb::gui {

namespace {

QLabel* createTitle(const QString& text)
{
    auto* const title = new QLabel(text);
    QFont font = title->font();
    font.setBold(true);
    title->setFont(font);
    return title;
}

} // namespace

LightSourceGUI::LightSourceGUI(zeb::scene::LightSource* element)
    : PropertyPanel(element, tr("%1 [Element setup]").arg(element->getName()))
    , mp_Element(element)
    , mp_Layout(new QVBoxLayout(this))
{
    mp_Layout->addSpacing(10);
    // The slot connected here uses mp_Channels, which the loop below fills before the user can
    // choose a colour.
    addColorRow();
    const QString names[] = {tr("Red:"), tr("Green:"), tr("Blue:")};
    for (int i = 0; i < 3; ++i)
        mp_Channels[i] = addSlider(names[i], 255, [element, i](int value) {
            // The steps 0 to 255 stand for 0 to 1, so 51 is stored as 0.2.
            element->getDiffuseColor()[i] = static_cast<float>(value / 255.0);
        });
    mp_Layout->addSpacing(20);
    mp_Layout->addWidget(createTitle(tr("Spot Spread Angle")));
    mp_Spread =
        addSlider(tr("Degree:"), 90, [element](int value) { *element->getSpreadAngle() = static_cast<float>(value); });
    mp_Layout->addStretch();
    refresh();
}

void LightSourceGUI::addColorRow()
{
    mp_ColorFrame = new QColorFrame;
    // Each channel that differs moves its slider and reaches the element as a change of its own;
    // equal channels cause none.
    connect(mp_ColorFrame, &QColorFrame::colorSelected, this, [this](const QColor& color) {
        const int channels[] = {color.red(), color.green(), color.blue()};
        for (int i = 0; i < 3; ++i)
            mp_Channels[i]->setValue(channels[i]);
    });
    auto* const row = new QHBoxLayout;
    row->addWidget(createTitle(tr("Light color")));
    row->addWidget(mp_ColorFrame);
    mp_Layout->addLayout(row);
}

QSlider* LightSourceGUI::addSlider(const QString& name, int maximum, const std::function<void(int)>& change)
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setMinimumWidth(100);
    slider->setRange(0, maximum);
    auto* const field = new IntegerField;
    field->setFixedWidth(scaleWithTexts(35));
    field->setButtonSymbols(QAbstractSpinBox::NoButtons);
    // A typed 120 is passed on once when the input is finished, not as 1, 12 and 120.
    field->setKeyboardTracking(false);
    field->setRange(0, maximum);

    // The two connections do not run in circles, because setValue() emits nothing when the value
    // stays the same.
    connect(slider, &QSlider::valueChanged, field, &IntegerField::setValue);
    connect(field, qOverload<int>(&IntegerField::valueChanged), slider, &QSlider::setValue);
    edit(slider, &QSlider::valueChanged, [this, change](int value) {
        change(value);
        mp_Element->triggerPropertyChange();
    });

    auto* const row = new QHBoxLayout;
    row->addWidget(slider);
    row->addWidget(field);
    mp_Layout->addWidget(new QLabel(name));
    mp_Layout->addLayout(row);
    return slider;
}

void LightSourceGUI::updateGUI()
{
    // The cast cuts off the fraction: 0.5 becomes 127. The element keeps its exact value, since a
    // refresh is not an edit.
    for (int i = 0; i < 3; ++i)
        mp_Channels[i]->setValue(static_cast<int>(255 * mp_Element->getDiffuseColor()[i]));
    // Read back from the sliders, whose range has already limited the channels to 0 to 255, as
    // QColor needs them.
    mp_ColorFrame->setColor(QColor(mp_Channels[0]->value(), mp_Channels[1]->value(), mp_Channels[2]->value()));
    // Whole degrees only: 12.7 is shown as 12, and angles above 90 as 90.
    mp_Spread->setValue(static_cast<int>(*mp_Element->getSpreadAngle()));
}

} // namespace zeb::gui
