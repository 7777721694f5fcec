/*
 * Keeps the set of scene windows, the active view and the shared OpenGL context in one object that
 * lives as long as the program. The window set belongs to the application thread: methods open to
 * other threads hand their work over to it, waiting where they return a result or borrow the
 * caller's data. Camera changes go through changeCameras(), and a closed window is taken out by
 * SceneWindowDestroyed(), which also finds the next active view.
 */
#include "module_scene/view/viewer.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/tree/sceneevents.h"

#include <QCoreApplication>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QOpenGLContext>

#include <algorithm>

using zeb::main::fire;

namespace zeb::gui {

Viewer* Viewer::getInstance()
{
    // Never destroyed: elements may outlast the static objects and ask for the context.
    static Viewer* const viewer = new Viewer;
    return viewer;
}

Viewer::Viewer()
    : m_GlobalScene(zeb::scene::_GlobalScene())
{
    // The first call of getInstance() may come from another thread; the object and its context are
    // given to the application's thread, where the windows live.
    if (const auto* application = QCoreApplication::instance()) {
        moveToThread(application->thread());
        m_SharedContext.moveToThread(application->thread());
    }
}

QOpenGLFunctions* Viewer::getGLFunctions()
{
    return m_SharedContext.hasContext() ? m_SharedContext.glContext()->functions() : nullptr;
}

void Viewer::setActivePanel(ScenePanel* panel)
{
    // With null and no view left, panel stays null. If the active one is null too, the comparison
    // below returns without an event.
    if (!panel)
        panel = findFormerPanel();
    if (panel == mp_ActivePanel)
        return;
    mp_ActivePanel = panel;
    fire(zeb::events::SCENEPANEL_CHANGED, panel);
}

unsigned int Viewer::getNumberOfSceneWindows() const
{
    unsigned int count = 0;
    zeb::util::runOnApplicationThread([&] { count = m_SceneWindows.size(); });
    return count;
}

SceneWindow* Viewer::createSceneWindow()
{
    SceneWindow* window = nullptr;
    zeb::util::runOnApplicationThread([&] {
        // The constructor already makes its panel active, so SCENEPANEL_CHANGED is fired before
        // the window is in the set.
        window = new SceneWindow(m_GlobalScene);
        m_SceneWindows.insert(window);
        connect(window, &QObject::destroyed, this, &Viewer::SceneWindowDestroyed);
    });
    return window;
}

void Viewer::cleanUpWindows()
{
    zeb::util::runOnApplicationThread([this] {
        // Goes through a copy, because closing and erasing change the set itself. A window that
        // declines to close stays counted.
        for (SceneWindow* window : std::set<SceneWindow*>(m_SceneWindows))
            if (window->close())
                m_SceneWindows.erase(window);
    });
}

// Runs on the application thread only, as it reads the window set. Each camera is copied, changed
// and set again, which also redraws the view; windows without a panel are passed over.
void Viewer::changeCameras(const std::function<void(zeb::scene::Camera&, double)>& change)
{
    for (const SceneWindow* const window : m_SceneWindows)
        if (ScenePanel* const panel = window->getPanel()) {
            zeb::scene::Camera camera = panel->getCamera();
            change(camera, panel->getAspectRatio());
            panel->setCamera(camera);
        }
}

void Viewer::followScale(double factor)
{
    // The caller does not wait, so factor is captured by value.
    zeb::util::postToApplicationThread([this, factor] {
        changeCameras([factor](zeb::scene::Camera& camera, double) { camera.followScale(factor); });
    });
}

void Viewer::keepPictures(double factor)
{
    zeb::util::postToApplicationThread([this, factor] {
        changeCameras([factor](zeb::scene::Camera& camera, double) { camera.keepPicture(factor); });
    });
}

void Viewer::bringIntoView(const std::vector<zeb::math::Box4>& boxes)
{
    constexpr double SmallestPart = 0.25;
    zeb::util::runOnApplicationThread([&] {
        changeCameras([&boxes](zeb::scene::Camera& camera, double aspectRatio) {
            const auto isSeen = [&](const zeb::math::Box4& box) {
                return boxes.size() > 1 ? camera.seesWhole(box, aspectRatio) : camera.sees(box, aspectRatio);
            };
            const auto isNear = [&](const zeb::math::Box4& box) { return camera.getSeenSize(box) >= SmallestPart; };
            // A view stays as it is if it sees all boxes and at least one has a seen size of 0.25
            // or more. Two visible boxes of 0.1 and 0.3 change nothing; a single one of 0.1 calls
            // show().
            if (!std::all_of(boxes.begin(), boxes.end(), isSeen) || std::none_of(boxes.begin(), boxes.end(), isNear))
                camera.show(boxes, aspectRatio);
        });
    });
}

std::vector<zeb::scene::Camera> Viewer::getCameras()
{
    std::vector<zeb::scene::Camera> cameras;
    zeb::util::runOnApplicationThread([&] {
        for (const SceneWindow* const window : m_SceneWindows)
            if (const ScenePanel* const panel = window->getPanel())
                cameras.push_back(panel->getCamera());
    });
    return cameras;
}

ScenePanel* Viewer::findFormerPanel() const
{
    const QWidget* const mainWindow = zeb::main::Overseer::getMainWindow();
    const auto* const area = mainWindow ? mainWindow->findChild<QMdiArea*>() : nullptr;
    ScenePanel* former = nullptr;
    // The list runs from the window activated longest ago to the latest, so the search goes on to
    // the end and the last match wins.
    if (area)
        for (const QMdiSubWindow* const frame : area->subWindowList(QMdiArea::ActivationHistoryOrder))
            for (const SceneWindow* const window : m_SceneWindows)
                if (window->getFrame() == frame && window->getPanel())
                    former = window->getPanel();
    return former;
}

void Viewer::SceneWindowDestroyed(QObject* destroyed)
{
    // By the time of this signal only the QObject part is left, so addresses are compared and
    // nothing is cast down. cleanUpWindows() may have erased the entry before.
    const auto found = std::find_if(m_SceneWindows.begin(), m_SceneWindows.end(),
                                    [destroyed](const QObject* window) { return window == destroyed; });
    if (found != m_SceneWindows.end())
        m_SceneWindows.erase(found);
    if (mp_ActivePanel)
        return;
    // A document may be in front, so that no other view becomes the active one by itself.
    setActivePanel(nullptr);
    // setActivePanel() is silent when null stays null, so the loss of the last view is told here.
    if (!mp_ActivePanel)
        fire(zeb::events::SCENEPANEL_CHANGED);
}

} // namespace zeb::gui

namespace zeb::scene {

zeb::gui::SharedContext* _GlobalContext()
{
    return zeb::gui::Viewer::getInstance()->getGLContext();
}

QOpenGLFunctions* _GlobalGLFunctions()
{
    return zeb::gui::Viewer::getInstance()->getGLFunctions();
}

} // namespace zeb::scene
