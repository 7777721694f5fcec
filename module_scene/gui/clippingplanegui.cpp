/*
 * Shows one checkbox and, for each model that the plane clips, a row with its name and colour. A
 * refresh runs through updateGUI() to showModels(), which matches the models with the rows in
 * m_Rows by address, so that rows are kept instead of being built anew. A chosen colour goes the
 * other way, from the row through edit() to colorChanged(), which finds the model in the scene
 * before it writes to it.
 */
#include "module_scene/gui/clippingplanegui.h"

#include "kernel/gui/qcolorframe.h"
#include "kernel/gui/scrollarea.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneevents.h"

#include <QCheckBox>
#include <QLabel>
#include <QPainter>
#include <QStyle>
#include <QVBoxLayout>

using zeb::scene::_GlobalScene;
using zeb::scene::ClippingPlane;

namespace zeb::gui {

namespace {

/// A name without room keeps both ends.
class NameLabel : public QLabel
{
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        // Shortened at each painting for the width of that moment; text() itself stays complete,
        // so a wider panel shows more of the name again.
        style()->drawItemText(&painter, contentsRect(), alignment(), palette(), isEnabled(),
                              fontMetrics().elidedText(text(), Qt::ElideMiddle, contentsRect().width()),
                              foregroundRole());
    }
};

} // namespace

class ClippingPlaneGUI::Row : public QWidget
{
public:
    Row()
        : name(new NameLabel)
        , color(new QColorFrame)
    {
        // An explicit minimum replaces the one from the size hint, which grows with the text.
        // Otherwise a long name would keep the row wide and never be shortened.
        name->setMinimumWidth(20);
        auto* const layout = new QHBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(name, 1);
        layout->addWidget(color);
    }

    QLabel* const name;
    QColorFrame* const color;
};

ClippingPlaneGUI::ClippingPlaneGUI(ClippingPlane* element)
    : PropertyPanel(element, "ClippingPlaneGUI")
    , mp_Element(element)
    , mp_Coloring(new QCheckBox(tr("Enable coloring")))
    , mp_Rows(new QVBoxLayout)
    , m_SceneWatch(m_Refresher, *_GlobalScene())
{
    edit(mp_Coloring, &QCheckBox::toggled, [element](bool on) { element->setColoringEnabled(on); });

    QVBoxLayout* const layout = createScrollingLayout(this);
    layout->addWidget(mp_Coloring);
    layout->addSpacing(10);
    layout->addLayout(mp_Rows);
    layout->addStretch();
    setMinimumWidth(200);

    // No sender is given, so children of any element count.
    m_Refresher.follow({zeb::events::SCENE_ELEMENT_CHILD_ADDED, zeb::events::SCENE_ELEMENT_CHILD_REMOVED});
    refresh();
}

void ClippingPlaneGUI::updateGUI()
{
    mp_Coloring->setChecked(mp_Element->isColoringEnabled());
    showModels(mp_Element->getClippedModels());
}

/// Models come and go along with their parents, so all of them are compared with the rows.
void ClippingPlaneGUI::showModels(const ClippingPlane::Models& models)
{
    // Rows are taken out of the former map as their models turn up. With rows for A and B and
    // models B and C, B keeps its row, C gets a new one, and A is left over for the loop at the
    // end to delete.
    auto former = std::exchange(m_Rows, {});
    for (const auto& model : models) {
        const auto kept = former.extract(model.get());
        Row* const row = kept ? kept.mapped() : addModel(model.get());
        row->name->setText(model->getName());
        row->name->setToolTip(model->getName());
        row->color->setColor(model->getClippingColor());
        m_Rows[model.get()] = row;
    }
    // A deleted widget leaves its layout by itself, so mp_Rows needs no clean-up.
    for (const auto& [model, row] : former)
        delete row;
}

ClippingPlaneGUI::Row* ClippingPlaneGUI::addModel(const SceneVCGModel* model)
{
    auto* const row = new Row;
    edit(row->color, &QColorFrame::colorSelected, [this, model](const QColor& color) { colorChanged(color, model); });
    mp_Rows->addWidget(row);
    return row;
}

// The pointer is compared but not followed. The write goes through the element that the list
// holds, and without a match the colour is dropped.
void ClippingPlaneGUI::colorChanged(const QColor& color, const SceneVCGModel* model)
{
    // The model may be gone since the last refresh.
    for (const auto& element : _GlobalScene()->getElementList())
        if (auto* const candidate = dynamic_cast<SceneVCGModel*>(element.get()); candidate == model)
            candidate->setClippingColor(color);
}

} // namespace zeb::gui
