#include "module_scene/gui/clippingplanegui.h"

#include "kernel/gui/qcolorframe.h"
#include "kernel/util/workerdelegate.h"
#include "module_scene/gui/elementdock.h"
#include "module_scene/scenevcgmodel.h"

#include <QCheckBox>
#include <QLabel>

namespace zeb::gui {

using zeb::scene::ClippingPlane;

ClippingPlaneGUI::ClippingPlaneGUI(ClippingPlane* element)
{
    auto* const coloring = new QCheckBox(tr("Enable coloring"));
    coloring->setChecked(element->isColoringEnabled());
    connect(coloring, &QCheckBox::toggled, this, [element](bool on) { element->setColoringEnabled(on); });

    auto* const content = new QWidget;
    auto* const layout = new QVBoxLayout(content);
    layout->addWidget(coloring);
    layout->addSpacing(10);
    mp_Rows = new QVBoxLayout;
    layout->addLayout(mp_Rows);
    layout->addStretch();
    mp_Dock = createElementDock("ClippingPlaneGUI", content);
    setParent(mp_Dock);
}

void ClippingPlaneGUI::showModels(const ClippingPlane::Models& models)
{
    zeb::util::postToApplicationThread([panel = QPointer<ClippingPlaneGUI>(this), models] {
        if (!panel)
            return;
        while (QLayoutItem* const row = panel->mp_Rows->takeAt(0)) {
            delete row->widget();
            delete row;
        }
        for (const auto& model : models)
            panel->addRow(model);
    });
}

void ClippingPlaneGUI::addRow(const zeb::util::ZPointer<zeb::scene::SceneVCGModel>& model)
{
    auto* const row = new QWidget;
    auto* const layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    auto* const name = new QLabel(model->getName());
    name->setMinimumWidth(20);
    auto* const color = new QColorFrame(model->getClippingColor());
    connect(color, &QColorFrame::colorSelected, this,
            [model](const QColor& chosen) { model->setClippingColor(chosen); });
    layout->addWidget(name);
    layout->addWidget(color);
    mp_Rows->addWidget(row);
}

} // namespace zeb::gui
