/*
 * Shows the length of a fitted line and lets the user change its colour and width. Edits go from
 * the fields straight to the line, while updateGUI() carries the line's values back into the
 * fields. The width has a slider and a number field that follow each other, but only the field
 * writes to the line.
 */
#include "module_fittingtools/gui/scenefittinglinegui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/typedfield.h"
#include "module_fittingtools/gui/colorrow.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/tree/sceneevents.h"

#include <QSlider>

namespace zeb::gui::fittingtools {

namespace {

// The upper limit for slider and field alike; were they to differ, one could not follow the other.
constexpr int Widest = 10;

} // namespace

SceneFittingLineGUI::SceneFittingLineGUI(zeb::scene::fittingtools::SceneFittingLine* line)
    : PropertyPanel(line, tr("FittingPlane"))
    , mp_Line(line)
    , mp_Length(new QLabel)
    , mp_Color(new QColorFrame)
    , mp_Width(new IntegerField)
{
    edit(mp_Color, &QColorFrame::colorSelected, [line](const QColor& color) { line->setLineColor(color); });
    // The length is shown as formatted text, which has to be written anew when settings or
    // measuring change.
    m_Refresher.follow({zeb::events::SETTINGS_CHANGED, zeb::events::SCENE_MEASURING_CHANGED});

    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(mp_Length);
    layout->addLayout(createColorRow(tr("Line color:"), mp_Color));
    layout->addLayout(createWidthRow());
    layout->addStretch();
    // Last, when all fields exist and have their ranges.
    refresh();
}

QLayout* SceneFittingLineGUI::createWidthRow()
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setRange(1, Widest);
    slider->setPageStep(1);
    slider->setMinimumWidth(100);
    mp_Width->setRange(1, Widest);
    // The two set each other without an endless loop, because Qt sends valueChanged only when the
    // value really changes.
    connect(slider, &QSlider::valueChanged, mp_Width, &QSpinBox::setValue);
    connect(mp_Width, qOverload<int>(&QSpinBox::valueChanged), slider, &QSlider::setValue);
    edit(mp_Width, qOverload<int>(&QSpinBox::valueChanged), [this](int width) { mp_Line->setLineWidth(width); });

    auto* const row = new QHBoxLayout;
    row->addWidget(new QLabel(tr("Line width:")));
    row->addWidget(slider);
    row->addWidget(mp_Width);
    return row;
}

void SceneFittingLineGUI::updateGUI()
{
    mp_Length->setText(tr("Length: %1").arg(formatLength(mp_Line->getLength())));
    mp_Color->setColor(mp_Line->getLineColor());
    // The line's width may be fractional or outside the field's range: 2.7 is shown as 2, and 12.5
    // as 10.
    mp_Width->setValue(int(std::clamp<double>(mp_Line->getLineWidth(), 1, Widest)));
}

} // namespace zeb::gui::fittingtools
