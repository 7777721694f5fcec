/*
 * Tries once whether a context can be created and made current, and chooses between the view and
 * an explaining text.
 */
#include "module_scene/gl/missingopengl.h"

#include <QLabel>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLWidget>

namespace zeb::gui {

namespace {

bool offersOpenGL()
{
    QOffscreenSurface surface;
    surface.create();
    QOpenGLContext context;
    return context.create() && context.makeCurrent(&surface);
}

} // namespace

QWidget* getShownWidget(QOpenGLWidget* view)
{
    // Tested on the first call and kept, so later views get the same answer.
    static const bool isOffered = offersOpenGL();
    if (isOffered)
        return view;
    auto* const text = new QLabel(QObject::tr("The models cannot be shown, because this display offers no OpenGL.\n"
                                              "Everything else works. Some remote desktops offer it once it is "
                                              "switched on in their settings."));
    text->setAlignment(Qt::AlignCenter);
    text->setWordWrap(true);
    // The view gets no parent here, so the end of the text is what deletes it.
    QObject::connect(text, &QObject::destroyed, view, &QObject::deleteLater);
    return text;
}

} // namespace zeb::gui
