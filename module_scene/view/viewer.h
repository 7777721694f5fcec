#pragma once

#include "module_scene/gl/sharedcontext.h"
#include "module_scene/tree/scene.h"
#include "module_scene/view/scenewindow.h"

#include <set>

namespace zeb::gui {

/// All windows that show the scene, and the view that the user worked with last.
class Viewer : public QObject
{
    Q_OBJECT
public:
    /// Any thread; needs no window.
    static Viewer* getInstance();

    zeb::util::ZPointer<zeb::scene::Scene>& getGlobalScene() { return m_GlobalScene; }
    SharedContext* getGLContext() { return &m_SharedContext; }
    /// The functions of the shared context; null before the first view is shown.
    QOpenGLFunctions* getGLFunctions();
    bool isFboAvailable() const { return m_SharedContext.hasFBO(); }

    QPointer<ScenePanel>& getActivePanel() { return mp_ActivePanel; }
    /// Fires SCENEPANEL_CHANGED when it is another one. Null stands for the view that was in use last.
    void setActivePanel(ScenePanel* panel);

    /// Application thread only.
    std::set<SceneWindow*>& getSceneWindows() { return m_SceneWindows; }
    /// Any thread.
    unsigned int getNumberOfSceneWindows() const;
    /// A new window, shown and active. Any thread.
    SceneWindow* createSceneWindow();
    /// Closes all windows; they no longer count from then on. Any thread.
    void cleanUpWindows();
    /// Has every view go on looking at the same place, which another scale of the scene has moved. Any thread; does not
    /// wait.
    void followScale(double factor);
    /// The same for a scale that changes because something has gone: what is left also keeps its size in the views.
    void keepPictures(double factor);
    /// Brings the boxes into sight in every view that looks elsewhere, or from far away. Several count as one: it shows
    /// them whole. Any thread.
    void bringIntoView(const std::vector<zeb::math::Box4>& boxes);
    /// Of all views; the same until one of them opens, closes or looks elsewhere. Any thread.
    std::vector<zeb::scene::Camera> getCameras();

public slots:
    void SceneWindowDestroyed(QObject* window);

private:
    Viewer();
    /// The view that was in use last, among those that are left; null without any.
    ScenePanel* findFormerPanel() const;
    void changeCameras(const std::function<void(zeb::scene::Camera&, double aspectRatio)>& change);

    std::set<SceneWindow*> m_SceneWindows;
    SharedContext m_SharedContext;
    QPointer<ScenePanel> mp_ActivePanel;
    zeb::util::ZPointer<zeb::scene::Scene> m_GlobalScene;
};

} // namespace zeb::gui
