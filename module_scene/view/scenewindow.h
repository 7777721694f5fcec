#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"
#include "module_scene/view/scenepanel.h"

#include <QObject>
#include <QPointer>

namespace zeb::gui {

/// A workspace window with a view of the scene; goes when the user closes the window.
class SceneWindow : public QObject, public zeb::util::ZMemoryManaged<SceneWindow>
{
    Q_OBJECT
public:
    /// Application thread only.
    explicit SceneWindow(const zeb::util::ZPointer<zeb::scene::Scene>& scene);

    /// Null while the window is being closed.
    ScenePanel* getPanel() const { return mp_Panel; }
    /// The window in the workspace.
    const QWidget* getFrame() const { return mp_Window; }

    /// The state of the view, inside the element "window" of a project.
    virtual void saveTo(QXmlStreamWriter* writer);
    virtual void loadFrom(QXmlStreamReader* reader);

    bool close();

public slots:
    void activating();

private:
    QPointer<ScenePanel> mp_Panel;
    QPointer<QWidget> mp_Window;
};

} // namespace zeb::gui
