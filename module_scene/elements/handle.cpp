/*
 * Links handles to elements and draws a handle as a red point at the origin of the current frame.
 */
#include "module_scene/elements/handle.h"

#include "module_scene/gl/glscopes.h"

namespace zeb::scene {

void attachHandle(SceneElement* element, SceneElement* handle)
{
    element->link(handle, true);
}

void drawHandle()
{
    usePlainColors();
    usePointSize(5);
    glColor3f(1, 0, 0);
    glBegin(GL_POINTS);
    glVertex3i(0, 0, 0);
    glEnd();
}

} // namespace zeb::scene
