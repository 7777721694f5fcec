#include "module_scene/gui/lightsourcegui.h"

#include "module_scene/gui/elementdock.h"

#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>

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
    : mp_Element(element)
    , mp_Layout(new QVBoxLayout(this))
{
    addColorRow();
    const QString names[] = {tr("Red:"), tr("Green:"), tr("Blue:")};
    for (int i = 0; i < 3; ++i) {
        float* const channel = element->getDiffuseColor() + i;
        mp_Layout->addWidget(new QLabel(names[i]));
        mp_Channels[i] = addSlider(255, static_cast<int>(255 * *channel), [this, channel](int value) {
            *channel = static_cast<float>(value / 255.0);
            mp_ColorFrame->setColor(getColor());
        });
    }
    mp_Layout->addSpacing(20);
    mp_Layout->addWidget(createTitle(tr("Spot Spread Angle")));
    mp_Layout->addWidget(new QLabel(tr("Degree:")));
    float* const angle = element->getSpreadAngle();
    addSlider(90, static_cast<int>(*angle), [angle](int value) { *angle = static_cast<float>(value); });
    mp_Layout->addStretch();
    mp_Dock = createElementDock(tr("%1 [Element setup]").arg(element->getName()), this);
}

void LightSourceGUI::addColorRow()
{
    mp_ColorFrame = new QColorFrame(getColor());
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

QSlider* LightSourceGUI::addSlider(int maximum, int value, const std::function<void(int)>& change)
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setMinimumWidth(100);
    slider->setRange(0, maximum);
    slider->setValue(value);
    auto* const field = new QLineEdit(QString::number(value));
    field->setFixedWidth(35);
    field->setValidator(new QIntValidator(0, maximum, field));

    connect(slider, &QSlider::valueChanged, this, [this, field, change](int changed) {
        change(changed);
        field->setText(QString::number(changed));
        mp_Element->informObservers(nullptr);
    });
    connect(field, &QLineEdit::editingFinished, slider, [slider, field] { slider->setValue(field->text().toInt()); });

    auto* const row = new QHBoxLayout;
    row->addWidget(slider);
    row->addWidget(field);
    mp_Layout->addLayout(row);
    return slider;
}

QColor LightSourceGUI::getColor() const
{
    const float* const color = mp_Element->getDiffuseColor();
    return QColor(static_cast<int>(255 * color[0]), static_cast<int>(255 * color[1]), static_cast<int>(255 * color[2]));
}

} // namespace zeb::gui
