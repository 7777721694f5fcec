#pragma once

#include "module_scene/gl/modelview.h"

#include <QColor>

#include <GL/gl.h>

namespace zeb::scene {

/// For lines and markers: unlit, each in its own colour.
void usePlainColors();
/// Without its alpha.
void setDrawingColor(const QColor& color);
/// By the alpha of what is drawn. What was opaque before stays so, also in a picture that keeps its alpha.
void enableBlending();

/// For lines and points, in pixels of a view. In a larger picture they are as much wider, as far as the driver goes.
void useLineWidth(double pixels);
void usePointSize(double pixels);

/// Until its end, the picture that this thread draws is so many times as large as the view that it shows.
class EnlargementScope
{
public:
    explicit EnlargementScope(double factor);
    ~EnlargementScope();
    EnlargementScope(const EnlargementScope&) = delete;
    EnlargementScope& operator=(const EnlargementScope&) = delete;

private:
    double m_Before;
};

/// Puts the OpenGL state of some attribute groups back at its end. Only 16 may be open at a time.
class AttributeScope
{
public:
    explicit AttributeScope(GLbitfield groups = GL_ALL_ATTRIB_BITS) { glPushAttrib(groups); }
    ~AttributeScope();
    AttributeScope(const AttributeScope&) = delete;
    AttributeScope& operator=(const AttributeScope&) = delete;
};

/// Draws over the picture of the scene, unlit, in pixels of a view from the lower left corner.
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
    const AttributeScope m_Attributes;
    const MatrixScope m_Matrix;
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
