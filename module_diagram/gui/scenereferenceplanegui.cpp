/*
 * Lets the user choose the colour of a reference plane and, by check boxes, what is drawn with it.
 * The controls write to the plane through the setters, and updateGUI() reads their state back
 * through the getters. The plane holds the state, the panel has no copy of it besides the
 * controls.
 */
#include "module_diagram/gui/scenereferenceplanegui.h"

#include "module_fittingtools/gui/colorrow.h"

#include <QCheckBox>

namespace zeb::gui::diagram {

SceneReferencePlaneGUI::SceneReferencePlaneGUI(Plane* plane)
    : PropertyPanel(plane, tr("ReferencePlane"))
    , mp_Plane(plane)
    , mp_Color(new QColorFrame)
{
    edit(mp_Color, &QColorFrame::colorSelected, [plane](const QColor& color) { plane->setPlaneColor(color); });

    // Has to exist before addSwitch(), which adds its box through layout().
    auto* const layout = new QVBoxLayout(this);
    layout->addLayout(fittingtools::createColorRow(tr("Plane color:"), mp_Color));
    addSwitch(tr("Grid"), &Plane::isShowGrid, &Plane::setShowGrid);
    addSwitch(tr("Normal and direction"), &Plane::isShowNormalAndDirection, &Plane::setShowNormalAndDirection);
    addSwitch(tr("Fitting-Normals"), &Plane::isShowNormals, &Plane::setShowNormals);
    addSwitch(tr("Projected normals"), &Plane::isShowProjectedNormals, &Plane::setShowProjectedNormals);
    addSwitch(tr("Back-Projected normals"), &Plane::isShowBackProjectedNormals, &Plane::setShowBackProjectedNormals);
    addSwitch(tr("From Collisiongroups"), &Plane::isShowFromCollisiongroups, &Plane::setShowFromCollisiongroups);
    addSwitch(tr("Group Collisiongroups by color"), &Plane::isAutoGroupCollisiongroupsByColor,
              &Plane::setAutoGroupCollisiongroupsByColor);
    layout->addStretch();
    refresh();
}

// The connection keeps the setter, and m_Switches keeps the getter for updateGUI(). One call thus
// adds a whole option, and updateGUI() needs no line for it.
void SceneReferencePlaneGUI::addSwitch(const QString& text, Getter isOn, void (Plane::*set)(bool))
{
    auto* const box = new QCheckBox(text);
    edit(box, &QCheckBox::toggled, [this, set](bool checked) { std::invoke(set, mp_Plane, checked); });
    layout()->addWidget(box);
    m_Switches.emplace_back(box, isOn);
}

void SceneReferencePlaneGUI::updateGUI()
{
    mp_Color->setColor(mp_Plane->getPlaneColor());
    for (const auto& [box, isOn] : m_Switches)
        box->setChecked((mp_Plane->*isOn)());
}

} // namespace zeb::gui::diagram
