/*
 * Shows the step, its comment, its areas and the display values of the handler, and writes the
 * user's changes back to it. Values travel in two separate directions: showStep reads from the
 * handler into the widgets, while signals of the widgets go through changeHandler, which also
 * marks the project as changed. Choosing a step is only announced, and the panel changes its step
 * when showStep is called.
 */
#include "module_collision/gui/controlpanel.h"

#include "module_collision/handler.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/scene.h"

#include <QGridLayout>

using zeb::collision::Handler;
using zeb::scene::_GlobalScene;

namespace zeb::gui::collision {

namespace {

constexpr int MostGradientSteps = 100;

/// Marks the project as changed, since it stores what the handler is about to be told.
Handler& changeHandler()
{
    _GlobalScene()->setChanged(true);
    return *Handler::getInstance();
}

void setGradientStop(double position, const QColor& color)
{
    // The gradient is changed as a whole: a copy gets the new stop and replaces the one in the
    // handler, so the other stops stay.
    zeb::util::ColorGradient gradient = Handler::getInstance()->getGradient();
    gradient.addStop(position, color);
    changeHandler().setGradient(gradient);
}

// Lengths scale with the measuring factor, so areas scale with its square: at a factor of 0.5, an
// area of 8 becomes 2 before it is converted to the user's unit.
QString formatArea(double area)
{
    const auto* const units = zeb::util::MeasureSystem::getInstance();
    const float measuring = float(_GlobalScene()->getMeasuring());
    return QString("%1 %2")
        .arg(units->measureArea(area * (measuring * measuring)))
        .arg(units->getMeasureQuadricExtension());
}

} // namespace

// The callbacks run only on later input, so storeComment uses the m_Step of that moment.
ControlPanel::ControlPanel()
    : mp_Comment(new CommentEditor("stepComment", [this](const QString& comment) { storeComment(comment); }))
    , m_Steps("step", [this](int step) { emit stepChosen(step); })
    , m_Gradient("gradient", [](int steps) { changeHandler().setGradientSteps(steps); })
{
    mp_Area->setObjectName("area");
    mp_SelectedArea->setObjectName("selectedArea");
    mp_Alpha->setObjectName("alpha");
    mp_StartColor->setObjectName("startColor");
    mp_EndColor->setObjectName("endColor");
    mp_StartColor->setToolTip(tr("Color of the shown time step, or of the closest contact"));
    mp_EndColor->setToolTip(tr("Color of the oldest time step, or of the farthest contact"));
    for (QLabel* label : {mp_Area, mp_SelectedArea}) {
        label->setTextInteractionFlags(Qt::TextSelectableByMouse);
        label->setToolTip(tr("The sum of the regions in the table:\nboth sides of each contact, unless one model is "
                             "chosen"));
    }
    mp_Comment->setMaximumHeight(100);
    mp_Alpha->setRange(0, 100);
    // Comes after the tooltips are set, since layOut copies the one of mp_Area to its label.
    layOut();

    // The slider counts in percent and the handler in fractions, so 29 is stored as 0.29.
    connect(mp_Alpha, &QSlider::valueChanged, [](int percent) { changeHandler().setCollisionAlpha(percent / 100.0); });
    connect(mp_StartColor, &QColorFrame::colorSelected, [](const QColor& color) { setGradientStop(0, color); });
    connect(mp_EndColor, &QColorFrame::colorSelected, [](const QColor& color) { setGradientStop(1, color); });
    connect(mp_Distances, &QCheckBox::toggled, [](bool show) { changeHandler().setShowDistanceField(show); });
}

void ControlPanel::layOut()
{
    auto* const areas = new QHBoxLayout;
    areas->setSpacing(8);
    areas->addWidget(mp_Area, 1);
    areas->addWidget(new QLabel(tr("Selected:")));
    areas->addWidget(mp_SelectedArea, 1);

    auto* const grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(8);
    grid->setVerticalSpacing(4);
    grid->setColumnStretch(2, 1);
    int row = 0;
    for (const QString& label :
         {tr("Area:"), tr("Comment:"), tr("Time steps:"), tr("Gradient:"), tr("Alpha:"), tr("Gradient color:")})
        grid->addWidget(new QLabel(label), row++, 0);
    // Finds the "Area:" label by its cell, as the loop above keeps no pointers to the labels.
    grid->itemAtPosition(0, 0)->widget()->setToolTip(mp_Area->toolTip());
    grid->addLayout(areas, 0, 1, 1, 3);
    grid->addWidget(mp_Comment, 1, 1, 1, 3);
    grid->addWidget(m_Steps.slider, 2, 1, 1, 2);
    grid->addWidget(m_Steps.spinBox, 2, 3);
    grid->addWidget(m_Gradient.slider, 3, 1, 1, 2);
    grid->addWidget(m_Gradient.spinBox, 3, 3);
    grid->addWidget(mp_Alpha, 4, 1, 1, 3);
    grid->addWidget(mp_StartColor, 5, 1);
    grid->addWidget(mp_Distances, 5, 2, Qt::AlignLeft);
    grid->addWidget(mp_EndColor, 5, 3);
    // Keeps the first colour frame from becoming narrower than the spin boxes in the last column.
    grid->setColumnMinimumWidth(1, m_Steps.spinBox->minimumWidth());
}

void ControlPanel::showStep(unsigned long step)
{
    const unsigned long count = Handler::getInstance()->getNumberOfTimeSteps();
    // From here on, typed comments are stored for this step.
    m_Step = step;
    m_Steps.showStep(step, count, Handler::getInstance()->haveModelsLeft(step));
    // Steps count from 0: with 5 steps, 4 can have a comment and 5 cannot. Without steps the
    // editor is disabled.
    mp_Comment->setEnabled(step < count);
    mp_Comment->showComment(Handler::getInstance()->getComment(step));
    showDisplayValues(count > 0);
}

void ControlPanel::showAreas(double listed, double selected)
{
    mp_Area->setText(formatArea(listed));
    mp_SelectedArea->setText(formatArea(selected));
}

void ControlPanel::showDisplayValues(bool hasSteps)
{
    const zeb::collision::DisplayValues values = Handler::getInstance()->getDisplayValues();
    // Otherwise setting the widgets would call changeHandler and mark the project as changed
    // merely because it is shown.
    const QSignalBlocker alphaBlocker(mp_Alpha);
    const QSignalBlocker distancesBlocker(mp_Distances);
    m_Gradient.show(values.gradientSteps, MostGradientSteps, hasSteps);
    // Truncating would push the slider back from where the user has put it: 0.29 × 100 is less than 29.
    if (mp_Alpha->value() / 100.0 != values.alpha)
        mp_Alpha->setValue(int(qBound(0.0, values.alpha, 1.0) * 100));
    // 0 and 1 are the positions that setGradientStop writes for these two frames.
    mp_StartColor->setColor(values.gradient.getStopColor(0));
    mp_EndColor->setColor(values.gradient.getStopColor(1));
    mp_Distances->setChecked(values.showDistanceField);
}

void ControlPanel::storeComment(const QString& comment)
{
    changeHandler().setComment(m_Step, comment);
}

} // namespace zeb::gui::collision
