#pragma once

#include <QColor>

#include <GL/gl.h>

namespace zeb::scene {

/// For lines and markers: unlit, each in its own colour.
void usePlainColors();
/// Without its alpha.
void setDrawingColor(const QColor& color);

/// Puts the OpenGL state of some attribute groups back at its end. Only 16 may be open at a time.
class AttributeScope
{
public:
    explicit AttributeScope(GLbitfield groups = GL_ALL_ATTRIB_BITS) { glPushAttrib(groups); }
    ~AttributeScope();
    AttributeScope(const AttributeScope&) = delete;
    AttributeScope& operator=(const AttributeScope&) = delete;
};

/// Puts the model-view matrix back at its end.
class MatrixScope
{
public:
    MatrixScope() { glPushMatrix(); }
    ~MatrixScope() { glPopMatrix(); }
    MatrixScope(const MatrixScope&) = delete;
    MatrixScope& operator=(const MatrixScope&) = delete;
};

/// Draws over the picture of the scene, unlit, in pixels from the lower left corner.
class OverlayScope
{
public:
    OverlayScope();
    ~OverlayScope();
    OverlayScope(const OverlayScope&) = delete;
    OverlayScope& operator=(const OverlayScope&) = delete;

    /// A small mark in the current colour.
    static void drawSquare(int x, int y);

private:
    AttributeScope m_Attributes;
};

/// Takes back whatever was pushed on the OpenGL stacks and not popped because of an exception.
class StackScope
{
public:
    StackScope();
    ~StackScope();
    StackScope(const StackScope&) = delete;
    StackScope& operator=(const StackScope&) = delete;

private:
    GLint m_Attributes;
    GLint m_Matrices;
};

} // namespace zeb::scene
