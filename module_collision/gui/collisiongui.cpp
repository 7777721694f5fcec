#include "module_collision/gui/collisiongui.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_collision/collisionevents.h"
#include "module_collision/gui/collisionwindow.h"
#include "module_collision/handler.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::collision;
using namespace zeb::main;
using zeb::log::warn;
using zeb::util::runOnApplicationThread;

namespace zeb::gui::collision {

CollisionGui::CollisionGui(Handler& handler)
    : m_Handler(handler)
{
    moveToThread(Overseer::getApplicationThread());
}

CollisionGui::~CollisionGui()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    delete mp_Frame;
}

void CollisionGui::show()
{
    runOnApplicationThread([this] {
        if (!isInitialized())
            build();
        // Closing the frame hides the window within it too.
        mp_Window.load()->show();
        mp_Frame->show();
    });
}

void CollisionGui::build()
{
    auto* const window = new CollisionWindow(m_Columns.get());
    connect(window, &CollisionWindow::stepChosen, this, [this](unsigned long t) {
        // The project stores it.
        if (t != m_Step)
            zeb::scene::_GlobalScene()->setChanged(true);
        setValue(t);
    });
    mp_Frame = Overseer::getWorkspaceWindow(tr("Collision groups"), window);
    mp_Frame->setAttribute(Qt::WA_DeleteOnClose, false);
    mp_Frame->setWindowFlag(Qt::WindowStaysOnTopHint);
    mp_Frame->setMinimumSize(600, 200);
    mp_CatchUp = std::make_unique<DeferredUpdate>([this] { follow(m_Handler.getCurrentCollisionTimeT()); });
    mp_Window = window;

    listen(this, events::COLLISION_TIMET_CHANGED, &CollisionGui::timeTChanged);
    listen(this, events::TIMESTEP_DELETED, &CollisionGui::timeStepsDeleted);
    listen(this, events::ALLTIMESTEPS_DELETED, &CollisionGui::allTimeStepsDeleted);
    listen(this, events::COLLISIONGROUPS_CHANGED, &CollisionGui::collisionGroupsChanged);
    listen(this, events::SCENE_ELEMENTS_RENAMED, &CollisionGui::modelsChanged);
    listen(this, events::SCENE_ELEMENTS_REPARENTED, &CollisionGui::modelsChanged);
    listen(this, events::LOCK_COLLISIONTOOLS, &CollisionGui::lockCollisionTools);

    const unsigned long current = m_Handler.getCurrentCollisionTimeT();
    if (const unsigned long count = m_Handler.getNumberOfTimeSteps())
        current < count || current == NoTimeStep ? setValueInternal(current) : setValue(count - 1);
}

bool CollisionGui::isInitialized() const
{
    return mp_Window != nullptr;
}

void CollisionGui::whenBuilt(const std::function<void()>& function)
{
    if (isInitialized())
        runOnApplicationThread(function);
}

void CollisionGui::post(const std::function<void()>& function)
{
    zeb::util::postToApplicationThread([self = QPointer(this), function] {
        if (self)
            function();
    });
}

void CollisionGui::showTimestep(unsigned long t)
{
    whenBuilt([=] {
        if (t < m_Handler.getNumberOfTimeSteps())
            settleOn(t);
    });
}

bool CollisionGui::showCollisionGroup(const CollisionGroup* group)
{
    for (const auto& [model, groups] : m_Handler.getCollisionGroups())
        if (const unsigned long t = groups->findTimeStep(group); t != NoTimeStep)
            return showCollisionGroup(group, int(t));
    return false;
}

bool CollisionGui::showCollisionGroup(const CollisionGroup* group, int t)
{
    bool isShown = false;
    whenBuilt([&] {
        if (t < 0 || static_cast<unsigned long>(t) >= m_Handler.getNumberOfTimeSteps())
            return;
        setValue(t);
        isShown = mp_Window.load()->selectGroup(group);
    });
    return isShown;
}

void CollisionGui::timeCountChanged()
{
    whenBuilt([this] {
        const unsigned long count = m_Handler.getNumberOfTimeSteps();
        if (count == 0)
            setValueInternal(0);
        else if (count == 1 || m_Step + 2 == count)
            setValue(count - 1);
        else
            settleOn(std::min(m_Step, count - 1));
    });
}

void CollisionGui::numberOfElementsChanged()
{
    m_MustAnnounce = true;
    fillTable();
}

void CollisionGui::reinitialize()
{
    numberOfElementsChanged();
    whenBuilt([this] {
        const unsigned long current = m_Handler.getCurrentCollisionTimeT();
        m_Handler.getNumberOfTimeSteps() > 0 ? setValue(current) : setValueInternal(current);
    });
}

void CollisionGui::fillTable()
{
    if (CollisionWindow* const window = mp_Window)
        window->invalidate();
}

void CollisionGui::registerAdditionalTableColumn(AdditionalTableColumn column)
{
    if (isInitialized())
        return warn("adding columns is only possible prior to the first show of the collisiongui.");
    m_Columns.with([&](auto& columns) { columns.push_back(std::move(column)); });
}

std::list<CollisionGui::AdditionalTableColumn> CollisionGui::getAdditionalTableColumns() const
{
    return m_Columns.get();
}

/// Shows the step and tells the views.
void CollisionGui::setValue(unsigned long t)
{
    setValueInternal(t);
    announce(t);
}

void CollisionGui::announce(unsigned long t)
{
    m_MustAnnounce = false;
    fire(events::COLLISION_TIMET_CHANGED, &t, this);
}

void CollisionGui::setValueInternal(unsigned long t)
{
    if (t != m_Step)
        clearHighlights(m_Step);
    m_Step = t;
    mp_Window.load()->showStep(t);
}

/// Tells the views only what they do not know: a path puts its models back whenever a step is announced.
void CollisionGui::settleOn(unsigned long t)
{
    if (t != m_Step || m_MustAnnounce)
        setValue(t);
    else
        setValueInternal(t);
}

void CollisionGui::timeTChanged(const Event* event)
{
    if (event->getSender() == this)
        return;
    const unsigned long t = *static_cast<const unsigned long*>(event->getData());
    // A calculation adds thousands of steps, and waits for none of them to be shown.
    if (m_Handler.isLocked())
        mp_CatchUp->request();
    else
        whenBuilt([=] { follow(t); });
}

void CollisionGui::follow(unsigned long t)
{
    if (t < m_Handler.getNumberOfTimeSteps() || t == NoTimeStep)
        setValueInternal(t);
}

void CollisionGui::timeStepsDeleted(const Event*)
{
    whenBuilt([this] {
        // The groups that were shown may have moved down by a step.
        clearHighlights(m_Step);
        clearHighlights(m_Step - 1);
        const unsigned long count = m_Handler.getNumberOfTimeSteps();
        if (count > 0 && m_Step == NoTimeStep)
            setValueInternal(m_Step);
        else if (count > 1)
            timeCountChanged();
        else
            setValue(0);
    });
}

/// A calculation begins with this, and may have added its steps by the time that the window hears of it.
void CollisionGui::allTimeStepsDeleted(const Event*)
{
    announce(0);
    post([this] {
        setValueInternal(0);
        follow(m_Handler.getCurrentCollisionTimeT());
    });
}

/// The model's contacts are not drawn then until a step is announced.
void CollisionGui::collisionGroupsChanged(const Event*)
{
    m_MustAnnounce = true;
}

void CollisionGui::modelsChanged(const Event*)
{
    fillTable();
}

void CollisionGui::lockCollisionTools(const Event*)
{
    post([this] { mp_Frame->close(); });
}

} // namespace zeb::gui::collision
