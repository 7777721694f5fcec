/*
 * Ties the widgets of the panel to one fitting plane in both directions. The constructor pairs
 * widget signals with setters of the plane, and updateGUI() copies the plane's colours and flags
 * back into the widgets.
 */
#include "module_fittingtools/gui/scenefittingplanegui.h"

#include "module_fittingtools/gui/colorrow.h"

#include <QCheckBox>
#include <QRadioButton>

namespace zeb::gui::fittingtools {

SceneFittingPlaneGUI::SceneFittingPlaneGUI(zeb::scene::fittingtools::SceneFittingPlane* plane)
    : PropertyPanel(plane, tr("FittingPlane"))
    , mp_Plane(plane)
    , mp_PlaneColor(new QColorFrame)
    , mp_AreaColor(new QColorFrame)
    , mp_ShowPlane(new QCheckBox(tr("Show plane")))
    , mp_ShowArea(new QCheckBox(tr("Show area")))
    , mp_Inverted(new QCheckBox(tr("Inverted")))
    , mp_LeftAligned(new QRadioButton(tr("Left aligned")))
    , mp_RightAligned(new QRadioButton(tr("Right aligned")))
{
    edit(mp_PlaneColor, &QColorFrame::colorSelected, [plane](const QColor& color) { plane->setPlaneColor(color); });
    edit(mp_AreaColor, &QColorFrame::colorSelected, [plane](const QColor& color) { plane->setAreaColor(color); });
    // The signal carries a Qt::CheckState, in which Checked is 2, so the state is compared instead
    // of being converted to bool.
    edit(mp_ShowPlane, &QCheckBox::stateChanged, [plane](int state) { plane->setPlaneVisible(state == Qt::Checked); });
    edit(mp_ShowArea, &QCheckBox::stateChanged, [plane](int state) { plane->setAreaVisible(state == Qt::Checked); });
    edit(mp_Inverted, &QCheckBox::stateChanged, [plane](int state) { plane->setInverted(state == Qt::Checked); });
    // One connection serves both radio buttons: they exclude each other under the same parent, so
    // choosing the left one toggles this one off and passes false.
    edit(mp_RightAligned, &QRadioButton::toggled, [plane](bool isRight) { plane->setRightAligned(isRight); });

    auto* const layout = new QVBoxLayout(this);
    layout->addLayout(createColorRow(tr("Plane color:"), mp_PlaneColor));
    layout->addLayout(createColorRow(tr("Area color:"), mp_AreaColor));
    layout->addWidget(mp_ShowPlane);
    layout->addWidget(mp_ShowArea);
    layout->addWidget(mp_Inverted);
    layout->addWidget(mp_LeftAligned);
    layout->addWidget(mp_RightAligned);
    layout->addStretch();
    // For the name in the title.
    setMinimumWidth(200);
    refresh();
}

// Of the radio buttons, the one that applies is switched on, because Qt does not let
// setChecked(false) clear the checked button of an exclusive group.
void SceneFittingPlaneGUI::updateGUI()
{
    mp_PlaneColor->setColor(mp_Plane->getPlaneColor());
    mp_AreaColor->setColor(mp_Plane->getAreaColor());
    mp_ShowPlane->setChecked(mp_Plane->isPlaneVisible());
    mp_ShowArea->setChecked(mp_Plane->isAreaVisible());
    mp_Inverted->setChecked(mp_Plane->isInverted());
    (mp_Plane->isRightAligned() ? mp_RightAligned : mp_LeftAligned)->setChecked(true);
}

} // namespace zeb::gui::fittingtools
