/*
 * Shows a group's colour switch and, for each model in its proper motion map, a box with two
 * length fields. updateGUI() copies the group's state into the widgets and rebuilds the boxes when
 * the models, their order or the unit change. An edit takes the other way: the value is turned
 * back from the user's unit and given to the group through a setter that is passed as a member
 * pointer.
 */
#include "module_trajectory/gui/scenetrajectorygroupgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/qflowlayout.h"
#include "kernel/gui/wheelguard.h"
#include "kernel/log/warn.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/gui/lengthfield.h"
#include "module_trajectory/trajectoryevents.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QScrollArea>
#include <QScrollBar>

using zeb::log::warn;

namespace zeb::gui::trajectory {

namespace {

constexpr double LeastRadius = 0.0001;
constexpr double LeastStepping = 0.001;
constexpr double Largest = 99.99;

/// A name that is wider than the box keeps both ends.
void showTitle(QGroupBox& box, const QString& name)
{
    // The box got a fixed width when it was built, so its minimum width is the real one even
    // before it is laid out. With 200 pixels and an average character of 7, 186 remain for the
    // name.
    const int room = box.minimumWidth() - 2 * box.fontMetrics().averageCharWidth();
    // A single ampersand in a title marks a shortcut, so it is doubled: "A&B" is set as "A&&B" and
    // appears as "A&B". This comes after eliding, which has to measure the name as it is seen.
    box.setTitle(box.fontMetrics().elidedText(name, Qt::ElideMiddle, room).replace('&', "&&"));
    box.setToolTip(name);
}

} // namespace

SceneTrajectoryGroupGUI::SceneTrajectoryGroupGUI(Group* group)
    : PropertyPanel(group, tr("TrajectoryGroup"))
    , mp_Group(group)
    , mp_PropagationCheckBox(new QCheckBox(tr("Propagate color settings")))
    , mp_ScrollArea(new QScrollArea)
{
    mp_PropagationCheckBox->setToolTip(
        tr("If enabled the settings of the first child which is a model will be propagated to the other childs."));
    edit(mp_PropagationCheckBox, &QCheckBox::toggled, [group](bool on) { group->setSettingsPropagationEnabled(on); });
    mp_ScrollArea->setWidgetResizable(true);
    mp_ScrollArea->setFrameShape(QFrame::NoFrame);

    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(mp_PropagationCheckBox);
    layout->addWidget(mp_ScrollArea);
    m_Refresher.follow({zeb::events::PROPERMOTIONMAP_CHANGED}, group);
    m_Refresher.follow({zeb::events::SCENE_ELEMENT_RENAMED, zeb::events::SETTINGS_CHANGED});
    refresh();
}

void SceneTrajectoryGroupGUI::updateGUI()
{
    mp_PropagationCheckBox->setChecked(mp_Group->isSettingsPropagationEnabled());
    const Group::ProperMotionMap motions = mp_Group->getProperMotionMap();
    const auto isShownBy = [](const auto& entry, const Editor& editor) { return entry.first == editor.model; };
    const QString unit = zeb::util::MeasureSystem::getInstance()->getMeasureExtension();
    if (!std::equal(motions.begin(), motions.end(), m_Editors.begin(), m_Editors.end(), isShownBy) ||
        std::exchange(m_Unit, unit) != unit)
        buildProperMotionWidget(motions);

    // The editors match the entries of the map one to one here, by the comparison or by the
    // rebuild, so the iterator needs no check for the end.
    auto editor = m_Editors.begin();
    for (const auto& [model, motion] : motions) {
        showTitle(*editor->box, model->getName());
        showLength(*editor->radius, motion.radius, LeastRadius, Largest);
        showLength(*editor->stepping, motion.stepping, LeastStepping, Largest);
        ++editor;
    }
}

void SceneTrajectoryGroupGUI::buildProperMotionWidget(const Group::ProperMotionMap& motions)
{
    // The editors point to boxes that setWidget() deletes below, so they are dropped first.
    m_Editors.clear();
    auto* const widget = new QWidget;
    widget->setLayout(new QFlowLayout);
    for (const auto& entry : motions) {
        const ShownElement<> model(entry.first.get());
        const Editor editor{model, new QGroupBox, createSpinBox(model, LeastRadius, &Group::setRadius),
                            createSpinBox(model, LeastStepping, &Group::setStepping)};
        auto* const rows = new QFormLayout(editor.box);
        editor.radius->setToolTip(tr("How far the model may give way to others"));
        editor.stepping->setToolTip(tr("The length of one step aside"));
        rows->addRow(tr("Radius"), editor.radius);
        rows->addRow(tr("Stepping"), editor.stepping);
        // A long name must not push the fields out of the panel.
        editor.box->setFixedWidth(editor.box->sizeHint().width());
        widget->layout()->addWidget(editor.box);
        m_Editors.push_back(editor);
    }
    // QScrollArea wants the layout in place before this call, which also deletes the previous
    // widget with its boxes.
    mp_ScrollArea->setWidget(widget);
    // The boxes have no titles yet, so long names do not widen the dock.
    mp_ScrollArea->setMinimumWidth(widget->minimumSizeHint().width() +
                                   mp_ScrollArea->verticalScrollBar()->sizeHint().width());
}

// Makes one field for one of the group's setters. The least value is also the first one shown,
// until updateGUI() brings the real length. It is set before the field is connected, so it does
// not reach the group.
DecimalField* SceneTrajectoryGroupGUI::createSpinBox(const ShownElement<>& shown, double least, Setter set)
{
    auto* const box = new DecimalField;
    guardWheel(box);
    box->setSingleStep(0.01);
    // The width of its box needs the unit.
    showLength(*box, least, least, Largest);
    // The model may be gone when the field is edited, so it is locked anew for each edit, and a
    // null drops the value. The unit is also asked for each time.
    edit(box, qOverload<double>(&QDoubleSpinBox::valueChanged), [this, shown, set](double value) {
        const auto model = shown.lock();
        const double length = zeb::util::MeasureSystem::getInstance()->unmeasure(value);
        if (model && !std::invoke(set, mp_Group, *model, length))
            warn(QString("could not find element '%1' in proper motion map!").arg(model->getName()));
    });
    return box;
}

} // namespace zeb::gui::trajectory
