/*
 * Runs the window and keeps the step it shows in line with the handler's. Work on that step is
 * handed to the application thread. A choice made here goes through setValue(), which shows the
 * step and fires COLLISION_TIMET_CHANGED; a change made elsewhere arrives as that event in
 * timeTChanged() and is shown by follow(), which fires nothing. The first show() builds the
 * window, and until then requests to show a step or a group do nothing.
 */
#include "module_collision/gui/collisiongui.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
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
    // The constructor may run on another thread, but connections and posted work need the object
    // to belong to this one.
    moveToThread(Overseer::getApplicationThread());
}

CollisionGui::~CollisionGui()
{
    // Comes first, so that no event reaches an object that is half gone.
    EventManager::unregisterAllEventFunctionsOf(this);
    delete mp_Frame;
}

void CollisionGui::show()
{
    runOnApplicationThread([this] {
        // Asked on the application thread, so two threads that call show() at the same time cannot
        // both build.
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
        // Comes after the comparison, because it makes t the current step.
        setValue(t);
    });
    mp_Frame = Overseer::getWorkspaceWindow(tr("Collision groups"), window);
    // Closing then only hides the frame, and show() can bring the same window back.
    mp_Frame->setAttribute(Qt::WA_DeleteOnClose, false);
    mp_Frame->setWindowFlag(Qt::WindowStaysOnTopHint);
    mp_Frame->setMinimumSize(600, 200);
    mp_CatchUp = std::make_unique<DeferredUpdate>([this] { follow(m_Handler.getCurrentCollisionTimeT()); });
    // Set once mp_Frame and mp_CatchUp exist, since other threads take a pointer that is not null
    // as the sign that the window is built.
    mp_Window = window;

    listen(this, events::COLLISION_TIMET_CHANGED, &CollisionGui::timeTChanged);
    listen(this, events::TIMESTEP_DELETED, &CollisionGui::timeStepsDeleted);
    listen(this, events::SCENE_ELEMENTS_RENAMED, &CollisionGui::modelsChanged);
    listen(this, events::SCENE_ELEMENTS_REPARENTED, &CollisionGui::modelsChanged);
    listen(this, events::LOCK_COLLISIONTOOLS, &CollisionGui::lockCollisionTools);

    // Changes of the step before the listening began were not heard, so the current one is
    // fetched.
    follow(m_Handler.getCurrentCollisionTimeT());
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
    // The object may be destroyed before the function's turn comes. Destruction happens on the
    // application thread as well, so it cannot fall between the test and the call.
    zeb::util::postToApplicationThread([self = QPointer(this), function] {
        if (self)
            function();
    });
}

void CollisionGui::showTimestep(unsigned long t)
{
    whenBuilt([=] {
        if (t != m_Step && t < m_Handler.getNumberOfTimeSteps())
            setValue(t);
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
    // Capturing by reference works because whenBuilt() waits. Without a window the function does
    // not run, and the answer stays false.
    whenBuilt([&] {
        if (t < 0 || static_cast<unsigned long>(t) >= m_Handler.getNumberOfTimeSteps())
            return;
        // The models may have been laid aside for a look at it.
        if (static_cast<unsigned long>(t) != m_Step)
            setValue(t);
        isShown = mp_Window.load()->selectGroup(group);
    });
    return isShown;
}

void CollisionGui::fillTable()
{
    if (CollisionWindow* const window = mp_Window)
        window->invalidate();
}

void CollisionGui::registerAdditionalTableColumn(AdditionalTableColumn column)
{
    // The window is given its columns in build(), so later ones would come too late for it.
    if (isInitialized())
        return warn("adding columns is only possible prior to the first show of the collisiongui.");
    m_Columns.with([&](auto& columns) { columns.push_back(std::move(column)); });
}

std::list<CollisionGui::AdditionalTableColumn> CollisionGui::getAdditionalTableColumns() const
{
    return m_Columns.get();
}

/// The user's choice: shows the step and tells the views.
void CollisionGui::setValue(unsigned long t)
{
    setValueInternal(t);
    if (t < m_Handler.getNumberOfTimeSteps())
        m_MacroLine = Overseer::getCommandProcessor()->getMacroRecorder()->addInPlaceOf(
            m_MacroLine, QString("showtimestep(%1)").arg(t));
    // Receivers get the address of the local t, so they must read it before this function returns.
    // The event also comes back to timeTChanged(), which drops it because of its sender.
    fire(events::COLLISION_TIMET_CHANGED, &t, this);
    // The models have gone there only now.
    mp_Window.load()->showStep(m_Step);
}

void CollisionGui::setValueInternal(unsigned long t)
{
    // Done while m_Step still names the old step. Choosing the same step again keeps its
    // highlights but still calls the window.
    if (t != m_Step)
        clearHighlights(m_Step);
    m_Step = t;
    mp_Window.load()->showStep(t);
}

// The step is asked of the handler when the work runs, not taken from the event, so a call that
// comes late shows the newest one.
void CollisionGui::timeTChanged(const Event* event)
{
    if (event->getSender() == this)
        return;
    // A calculation drops all steps and adds thousands, and waits for none of that to be shown.
    if (m_Handler.isLocked())
        mp_CatchUp->request();
    else if (m_Handler.getNumberOfTimeSteps() == 0)
        post([this] { follow(m_Handler.getCurrentCollisionTimeT()); });
    else
        // While this waits for the window, the user may choose another.
        whenBuilt([this] { follow(m_Handler.getCurrentCollisionTimeT()); });
}

void CollisionGui::follow(unsigned long t)
{
    // With 5 steps, 3 is shown and 7 is ignored, so the window stays where it was. With no steps
    // it goes to 0, whatever t is.
    const unsigned long count = m_Handler.getNumberOfTimeSteps();
    if (t < count || count == 0)
        setValueInternal(count > 0 ? t : 0);
}

/// The handler tells next which step is shown. The groups that were may have moved down by one.
void CollisionGui::timeStepsDeleted(const Event*)
{
    whenBuilt([this] {
        clearHighlights(m_Step);
        clearHighlights(m_Step - 1);
    });
}

void CollisionGui::modelsChanged(const Event*)
{
    fillTable();
}

void CollisionGui::lockCollisionTools(const Event*)
{
    // Listening starts in build(), so there is a frame by now. The sender does not wait for it to
    // close.
    post([this] { mp_Frame->close(); });
}

} // namespace zeb::gui::collision
