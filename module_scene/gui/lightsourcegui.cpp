#include "module_scene/gui/lightsourcegui.h"

#include "kernel/gui/qcolorframe.h"

#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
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

/// Never leaves a text in its field that the slider cannot show, as its base does with 300 for 255.
class SliderValidator : public QIntValidator
{
public:
    using QIntValidator::QIntValidator;

    State validate(QString& text, int& position) const override
    {
        return text.toInt() > top() ? Invalid : QIntValidator::validate(text, position);
    }
    void fixup(QString& text) const override { text = QString::number(text.toInt()); }
};

} // namespace

LightSourceGUI::LightSourceGUI(zeb::scene::LightSource* element)
    : PropertyPanel(element, tr("%1 [Element setup]").arg(element->getName()))
    , mp_Element(element)
    , mp_Layout(new QVBoxLayout(this))
{
    mp_Layout->addSpacing(10);
    addColorRow();
    const QString names[] = {tr("Red:"), tr("Green:"), tr("Blue:")};
    for (int i = 0; i < 3; ++i)
        mp_Channels[i] = addSlider(names[i], 255, [element, i](int value) {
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
    auto* const field = new QLineEdit("0");
    field->setFixedWidth(35);
    field->setValidator(new SliderValidator(0, maximum, field));

    connect(slider, &QSlider::valueChanged, field, [field](int value) { field->setText(QString::number(value)); });
    connect(field, &QLineEdit::editingFinished, slider, [slider, field] { slider->setValue(field->text().toInt()); });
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
    for (int i = 0; i < 3; ++i)
        mp_Channels[i]->setValue(static_cast<int>(255 * mp_Element->getDiffuseColor()[i]));
    mp_ColorFrame->setColor(QColor(mp_Channels[0]->value(), mp_Channels[1]->value(), mp_Channels[2]->value()));
    mp_Spread->setValue(static_cast<int>(*mp_Element->getSpreadAngle()));
}

} // namespace zeb::gui
