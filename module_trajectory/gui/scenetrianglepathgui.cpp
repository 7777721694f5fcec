/*
 * Edits the limits of a triangle path, two radii and two apex angles, and the look of its spheres.
 * Each limit is a slider and a number that follow each other, and the number alone writes to the
 * path. Radii pass through the measure system on their way, angles do not. updateGUI() brings the
 * path's values back into the fields.
 */
#include "module_trajectory/gui/scenetrianglepathgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/qcolorframe.h"
#include "module_trajectory/gui/lengthfield.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QSlider>

namespace zeb::gui::trajectory {

namespace {

constexpr int LargestRadius = 1000;
constexpr int LargestAngle = 180;
constexpr int TicksPerUnit = 100;

constexpr auto valueChanged = qOverload<double>(&QDoubleSpinBox::valueChanged);

/// The slider ends where the number does, which for a radius depends on the unit.
int toTicks(const QSlider& slider, const DecimalField& number)
{
    // With a maximum of 180 and 18000 ticks, 45 becomes tick 4500. The maximum must not be 0, as
    // it divides.
    return qRound(number.value() / number.maximum() * slider.maximum());
}

double toNumber(const QSlider& slider, const DecimalField& number)
{
    // Rounded to three decimals, since a maximum in another unit gives uneven steps: tick 33333 of
    // 100000 with a maximum of 39.37 is 13.1232, and becomes 13.123.
    return std::round(slider.value() * number.maximum() / slider.maximum() * 1000) / 1000;
}

void showRadius(DecimalField& field, double radius)
{
    showLength(field, radius, 0, LargestRadius);
}

} // namespace

SceneTrianglePathGUI::SceneTrianglePathGUI(Path* path)
    : PropertyPanel(path, tr("Trajectory Constraints"))
    , mp_Path(path)
    , mp_RadiusVisible(new QCheckBox(tr("Radius visible")))
    , mp_Color(new QColorFrame)
{
    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(createLimits());
    layout->addWidget(createOptions());
    layout->addStretch();
    m_Refresher.follow({zeb::events::SETTINGS_CHANGED});
    // updateGUI() uses the four fields, which are null until createLimits() has run, so the first
    // refresh comes last.
    refresh();
}

QWidget* SceneTrianglePathGUI::createLimits()
{
    // Wraps a setter for a radius so that it takes the user's unit and asks for that unit at each
    // edit. The inner function copies the member pointer and so does not depend on this scope.
    const auto setRadius = [](void (Path::*set)(double)) {
        return [set](Path* path, double radius) {
            std::invoke(set, path, zeb::util::MeasureSystem::getInstance()->unmeasure(radius));
        };
    };
    auto* const box = new QGroupBox(tr("Constraints"));
    auto& layout = *new QGridLayout(box);
    mp_RadiusOne = addLimit(layout, tr("Radius 1:"), tr("The maximal translation/rotation radius for the first joint"),
                            LargestRadius, setRadius(&Path::setRadiusOne));
    mp_RadiusTwo = addLimit(layout, tr("Radius 2:"), tr("The maximal translation/rotation radius for the second joint"),
                            LargestRadius, setRadius(&Path::setRadiusTwo));
    mp_ApexFrom =
        addLimit(layout, tr("Apex angle above:"), tr("The apex angle from (above the triangle plane) in degree"),
                 LargestAngle, std::mem_fn(&Path::setApexFrom));
    mp_ApexTo = addLimit(layout, tr("Apex angle below:"), tr("The apex angle to (below the triangle plane) in degree"),
                         LargestAngle, std::mem_fn(&Path::setApexTo));
    return box;
}

DecimalField* SceneTrianglePathGUI::addLimit(QGridLayout& layout, const QString& label, const QString& toolTip,
                                             int maximum, const Setter& set)
{
    auto* const slider = new QSlider(Qt::Horizontal);
    // An angle has 18000 ticks and a radius 100000. A page step of 1000 ticks is ten degrees.
    slider->setRange(0, maximum * TicksPerUnit);
    slider->setPageStep(10 * TicksPerUnit);
    slider->setToolTip(toolTip);
    auto* const number = new DecimalField;
    number->setRange(0, maximum);
    number->setSingleStep(0.1);
    number->setToolTip(toolTip);

    // A moved slider reaches the path by way of the number, whose own signal runs the setter
    // below.
    connect(slider, &QSlider::valueChanged, number, [=] { number->setValue(toNumber(*slider, *number)); });
    connect(number, valueChanged, slider, [=] {
        // Without this the slider would answer with its rounded tick: 0.123 of 180 is tick 12,
        // which would overwrite the number with 0.12.
        const QSignalBlocker noEcho(slider);
        slider->setValue(toTicks(*slider, *number));
    });
    // The setter is captured as a copy, because the parameter refers to a temporary that ends with
    // the call in createLimits().
    edit(number, valueChanged, [this, set](double value) {
        set(mp_Path, value);
        enableRadiusVisible();
    });

    // An empty grid already counts one row, so the limits start at rows 1, 3, 5 and 7, each with
    // its label above the slider and number.
    const int row = layout.rowCount();
    layout.addWidget(new QLabel(label), row, 0, 1, 2);
    layout.addWidget(slider, row + 1, 0);
    layout.addWidget(number, row + 1, 1);
    return number;
}

QWidget* SceneTrianglePathGUI::createOptions()
{
    mp_RadiusVisible->setToolTip(tr("If checked the radius (spheres) will been shown"));
    edit(mp_RadiusVisible, &QCheckBox::toggled, [this](bool isChecked) { mp_Path->setRadiusVisible(isChecked); });
    mp_Color->setToolTip(tr("Color of radius (spheres)"));
    edit(mp_Color, &QColorFrame::colorSelected, [this](const QColor& color) { mp_Path->setRadiusColor(color); });

    auto* const colorRow = new QHBoxLayout;
    colorRow->addWidget(new QLabel(tr("Color:")), 1);
    colorRow->addWidget(mp_Color);
    auto* const box = new QGroupBox(tr("Options"));
    auto* const layout = new QVBoxLayout(box);
    layout->addWidget(mp_RadiusVisible);
    layout->addLayout(colorRow);
    return box;
}

// Only enables or disables the box, so its check mark survives a time in which both radii are 0.
void SceneTrianglePathGUI::enableRadiusVisible()
{
    mp_RadiusVisible->setEnabled(mp_RadiusOne->value() != 0 || mp_RadiusTwo->value() != 0);
}

void SceneTrianglePathGUI::updateGUI()
{
    showRadius(*mp_RadiusOne, mp_Path->getRadiusOne());
    showRadius(*mp_RadiusTwo, mp_Path->getRadiusTwo());
    mp_ApexFrom->showValue(mp_Path->getApexFrom());
    mp_ApexTo->showValue(mp_Path->getApexTo());
    mp_RadiusVisible->setChecked(mp_Path->isRadiusVisible());
    // Reads the fields and not the path, so both radii must be shown before.
    enableRadiusVisible();
    mp_Color->setColor(mp_Path->getRadiusColor());
}

} // namespace zeb::gui::trajectory
