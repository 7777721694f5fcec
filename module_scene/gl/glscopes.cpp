/*
 * Sets OpenGL state for lines, markers and overlays and puts it back when a scope ends. Widths,
 * point sizes and the overlay's coordinates depend on one enlargement factor per thread, so a
 * larger picture keeps the proportions of the view.
 */
#include "module_scene/gl/glscopes.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>

namespace zeb::scene {

namespace {

thread_local double enlargement = 1;

GLint valueOf(GLenum name)
{
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

} // namespace

void usePlainColors()
{
    glDisable(GL_LIGHTING);
    glEnable(GL_COLOR_MATERIAL);
}

void setDrawingColor(const QColor& color)
{
    glColor3d(color.redF(), color.greenF(), color.blueF());
}

void enableBlending()
{
    // Alpha has its own factors: drawing with alpha 0.5 over 1 gives 0.5 + 1 * 0.5 = 1. With
    // GL_SRC_ALPHA for it too, 0.75 would be left.
    glEnable(GL_BLEND);
    QOpenGLContext::currentContext()->functions()->glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                                                                       GL_ONE_MINUS_SRC_ALPHA);
}

void useLineWidth(double pixels)
{
    glLineWidth(GLfloat(pixels * enlargement));
}

void usePointSize(double pixels)
{
    glPointSize(GLfloat(pixels * enlargement));
}

// An inner scope replaces the factor and does not multiply it: 2 within 3 counts as 2, and
// afterwards 3 holds again.
EnlargementScope::EnlargementScope(double factor)
    : m_Before(std::exchange(enlargement, factor))
{
}

EnlargementScope::~EnlargementScope()
{
    enlargement = m_Before;
}

AttributeScope::~AttributeScope()
{
    glPopAttrib();
    // Some drivers put the colour back but not the material that follows it, and then take no notice
    // when the next model sets that same colour. Switching this on makes them look again.
    if (glIsEnabled(GL_COLOR_MATERIAL)) {
        glDisable(GL_COLOR_MATERIAL);
        glEnable(GL_COLOR_MATERIAL);
    }
}

OverlayScope::OverlayScope()
{
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    glMatrixMode(GL_PROJECTION);
    glPushMatrix();
    glLoadIdentity();
    // In a picture 1600 pixels wide with enlargement 2, x runs from 0 to 800, so one unit covers
    // two pixels.
    glOrtho(0, viewport[2] / enlargement, 0, viewport[3] / enlargement, 1, 100);
    glMatrixMode(GL_MODELVIEW);
    setModelView(ModelView::createIdentity());

    // In front of all that the scene has drawn.
    glDepthRange(0, 0.01);
    usePlainColors();
}

OverlayScope::~OverlayScope()
{
    // The attribute groups don't include the matrix stacks, so the projection is popped by hand.
    // The mode must then be GL_MODELVIEW, because m_Matrix pops its own matrix next.
    glMatrixMode(GL_PROJECTION);
    glPopMatrix();
    glMatrixMode(GL_MODELVIEW);
}

void OverlayScope::drawSquare(int x, int y)
{
    constexpr int Size = 5;
    glBegin(GL_QUADS);
    glVertex3i(x, y, -90);
    glVertex3i(x + Size, y, -90);
    glVertex3i(x + Size, y + Size, -90);
    glVertex3i(x, y + Size, -90);
    glEnd();
}

StackScope::StackScope()
    : m_Attributes(valueOf(GL_ATTRIB_STACK_DEPTH))
    , m_Matrices(valueOf(GL_MODELVIEW_STACK_DEPTH))
{
}

StackScope::~StackScope()
{
    // Attributes go first, since popping them can change the matrix mode, which the loop below
    // needs to be GL_MODELVIEW.
    for (GLint depth = valueOf(GL_ATTRIB_STACK_DEPTH); depth > m_Attributes; --depth)
        glPopAttrib();
    glMatrixMode(GL_MODELVIEW);
    for (GLint depth = valueOf(GL_MODELVIEW_STACK_DEPTH); depth > m_Matrices; --depth)
        glPopMatrix();
}

} // namespace zeb::scene
