/*
 * Puts a view of the scene into a workspace window and joins their lifetimes. The constructor
 * builds the panel, shows it framed and makes it the Viewer's active one; later activations of the
 * frame do the same through activating().
 */
#include "module_scene/view/scenewindow.h"

#include "kernel/main/overseer.h"
#include "module_scene/gl/missingopengl.h"
#include "module_scene/view/viewer.h"

#include <QApplication>

namespace zeb::gui {

SceneWindow::SceneWindow(const zeb::util::ZPointer<zeb::scene::Scene>& scene)
    : mp_Panel(new ScenePanel(scene, nullptr))
{
    QMdiSubWindow* window = zeb::main::Overseer::getWorkspaceWindow(tr("Scene Window"), getShownWidget(mp_Panel));
    mp_Window = window;
    connect(window, &QMdiSubWindow::aboutToActivate, this, &SceneWindow::activating);
    // When the workspace window goes, this object follows in a later turn of the event loop.
    connect(window, &QObject::destroyed, this, &QObject::deleteLater);
    window->resize(640, 480);
    // Noted before show(), which can take the focus away.
    const QPointer<QWidget> focused = QApplication::focusWidget();
    window->show();
    // What is being typed, the next command say, goes on where it was begun.
    if (focused && focused->testAttribute(Qt::WA_InputMethodEnabled))
        focused->setFocus();
    Viewer::getInstance()->setActivePanel(mp_Panel);
}

void SceneWindow::saveTo(QXmlStreamWriter* writer)
{
    if (mp_Panel)
        mp_Panel->saveTo(writer);
}

void SceneWindow::loadFrom(QXmlStreamReader* reader)
{
    if (mp_Panel)
        mp_Panel->loadFrom(reader);
}

bool SceneWindow::close()
{
    // A window that is already gone counts as closed.
    return !mp_Window || mp_Window->close();
}

void SceneWindow::activating()
{
    Viewer::getInstance()->setActivePanel(mp_Panel);
}

} // namespace zeb::gui
