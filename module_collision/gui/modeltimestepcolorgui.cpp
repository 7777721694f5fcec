/*
 * Lets the user pick an overlay colour for each time step of one model and switch these colours on
 * or off. The outer object lives as long as the model is of interest and creates the dock on
 * demand; the Panel inside it holds the controls. Panel::refresh() is the one place that writes
 * the model's state into the controls, and both the slider and scene events lead there. The model
 * is kept as a serial number and looked up at each use, so it may vanish at any time.
 */
#include "module_collision/gui/modeltimestepcolorgui.h"

#include "kernel/gui/qcolorframe.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_collision/collisionevents.h"
#include "module_collision/gui/linkedslider.h"
#include "module_collision/gui/useredits.h"
#include "module_scene/gui/refresher.h"
#include "module_scene/tree/sceneevents.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>

using namespace zeb::collision;
using namespace zeb::main;

namespace zeb::gui::collision {

namespace {

QColor getOverlayColor(const CollisionGroups& groups, unsigned long t)
{
    // The lock covers the check and the access together, so the number of steps cannot shrink in
    // between.
    const std::shared_lock reading(groups.getLock());
    // Without any steps the slider stands at 0, which is not below 0, and the fallback colour is
    // shown.
    return t < groups.getCollisionTimes() ? groups.getOverlayColorTimeT(t) : QColor(0, 0, 255, 1);
}

QString getTitle(const CollisionGroups& groups)
{
    return groups.getSceneElement()->getName() + " overlay color";
}

} // namespace

/// The content of the dock.
class ModelTimestepColorGui::Panel : public QWidget
{
public:
    explicit Panel(const ModelTimestepColorGui& owner)
        : mp_Sender(&owner)
        , m_Model(owner.m_Model)
    {
        // Adding the widgets to the grid gives them their parent, this panel, which then destroys
        // them.
        layOut();
        connect(mp_Color, &QColorFrame::colorSelected, this, &Panel::colorSelected);
        connect(mp_Switch, &QCheckBox::toggled, this, &Panel::stateChanged);
        m_Refresher.follow({events::COLLISION_TIMET_CHANGED, events::TIMESTEP_DELETED, events::ALLTIMESTEPS_DELETED,
                            events::COLLISIONGROUPS_CHANGED, events::SCENE_ELEMENT_ADDED,
                            events::SCENE_ELEMENTS_RENAMED, events::SCENE_REDRAW});
        refresh();
    }

private:
    void layOut()
    {
        auto* const grid = new QGridLayout(this);
        grid->addWidget(new QLabel(tr("Timestep color")), 0, 0);
        mp_Color->setMinimumWidth(m_Steps.spinBox->minimumWidth());
        grid->addWidget(mp_Color, 0, 1, Qt::AlignLeft);
        grid->addWidget(new QLabel(tr("Timestep")), 1, 0);
        grid->addWidget(m_Steps.slider, 1, 1);
        grid->addWidget(m_Steps.spinBox, 1, 2);
        grid->addWidget(mp_Switch, 1, 3);
        grid->setColumnStretch(1, 1);
        grid->setRowStretch(2, 1);
    }

    void refresh()
    {
        const CollisionGroupsPtr groups = findGroups(m_Model);
        if (!groups)
            return;
        // There is no parent yet when the constructor calls this; openDockWidget() has set the
        // title by then.
        if (QWidget* const dock = parentWidget())
            dock->setWindowTitle(getTitle(*groups));
        // Limits the step to the existing ones, so it must come before the colour is read from the
        // slider's value. With the slider at 9 and 5 steps left, both controls go to 4. It emits
        // no signal, so refresh() does not call itself.
        m_Steps.showStep(m_Steps.slider->value(), groups->getCollisionTimes());
        mp_Color->setColor(getOverlayColor(*groups, m_Steps.slider->value()));
        // Otherwise setChecked() would reach stateChanged(), which would fire an event for a
        // change that the user did not make.
        const QSignalBlocker blocker(mp_Switch);
        mp_Switch->setChecked(groups->overlayColorEnabled());
    }

    void colorSelected(const QColor& color)
    {
        const CollisionGroupsPtr groups = findGroups(m_Model);
        // Without steps there is nothing to colour; refresh() puts the former colour back into the
        // frame.
        if (!groups || groups->getCollisionTimes() == 0)
            return refresh();
        const QStringList numbers{QString::number(m_Steps.slider->value()), QString::number(color.red()),
                                  QString::number(color.green()), QString::number(color.blue())};
        // Red for step 3 becomes setelementtimestepcolor(name,3,255,0,0), with the name quoted.
        // Both texts go into one call of arg(), so a "%2" inside a model's name is not taken for a
        // placeholder.
        Overseer::executeCommand(
            QString("setelementtimestepcolor(%1,%2)")
                .arg(zeb::util::quoteArgument(groups->getSceneElement()->getName()), numbers.join(',')),
            Command::Inline, true);
    }

    void stateChanged(bool isOn)
    {
        const CollisionGroupsPtr groups = findGroups(m_Model);
        if (!groups)
            return;
        groups->setUseOverlayColor(isOn);
        // The sender is the outer object, not the panel.
        fire(events::COLLISION_OVERLAY_CHANGED, &isOn, mp_Sender);
    }

    const void* const mp_Sender;
    const std::uint64_t m_Model;
    QColorFrame* const mp_Color = new QColorFrame;
    LinkedSlider m_Steps{"overlayStep", [this](int) { refresh(); }};
    QCheckBox* const mp_Switch = new QCheckBox("activate overlay color");
    Refresher m_Refresher{[this] { refresh(); }};
};

ModelTimestepColorGui::ModelTimestepColorGui(const zeb::scene::SceneElement& model)
    : m_Model(model.getSerialNumber())
{
    listen(this, events::SCENE_ELEMENT_REMOVED, &ModelTimestepColorGui::elementRemoved);
    listen(this, events::LOCK_COLLISIONTOOLS, &ModelTimestepColorGui::lockCollisionTools);
}

ModelTimestepColorGui::~ModelTimestepColorGui()
{
    // Unregistered first, so that no event reaches an object that is being destroyed.
    EventManager::unregisterAllEventFunctionsOf(this);
    close();
}

void ModelTimestepColorGui::openDockWidget()
{
    const CollisionGroupsPtr groups = findGroups(m_Model);
    if (!groups)
        return;
    // The QPointer becomes null when the dock is destroyed elsewhere, and then a new one is built
    // here.
    if (!mp_Dock) {
        mp_Dock = Overseer::registerDockWidget(getTitle(*groups), Qt::TopDockWidgetArea);
        mp_Dock->setWidget(new Panel(*this));
    }
    mp_Dock->show();
    mp_Dock->raise();
}

void ModelTimestepColorGui::close()
{
    // Deleting null does nothing, so this may be called without a dock and more than once.
    delete mp_Dock;
}

void ModelTimestepColorGui::elementRemoved(const Event*)
{
    // Not deleted at once, because the event is still being delivered to this object.
    deleteLater();
}

void ModelTimestepColorGui::lockCollisionTools(const Event*)
{
    // Runs at once on the thread of this object, and is queued when the event comes from another
    // one, since widgets may only be destroyed on the application thread.
    QMetaObject::invokeMethod(this, &ModelTimestepColorGui::close);
}

} // namespace zeb::gui::collision
