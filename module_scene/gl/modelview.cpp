/*
 * Keeps each thread's model-view matrix in double precision and loads every change into OpenGL.
 * Changes go through setModelView(), so the kept matrix and the loaded one stay equal as long as
 * the matrix mode is GL_MODELVIEW.
 */
#include "module_scene/gl/modelview.h"

#include <GL/gl.h>

#include <cmath>

namespace zeb::scene {

namespace {

thread_local ModelView current = ModelView::createIdentity();

} // namespace

MatrixScope::MatrixScope()
    : m_Before(current)
{
    glPushMatrix();
}

MatrixScope::~MatrixScope()
{
    current = m_Before;
    glPopMatrix();
}

const ModelView& getModelView()
{
    return current;
}

void setModelView(const ModelView& matrix)
{
    current = matrix;
    glLoadMatrixd(matrix.data());
}

void multiplyModelView(const ModelView& matrix)
{
    // The new matrix stands on the right, so it acts on vertices before the earlier ones.
    setModelView(current * matrix);
}

void moveTo(const zeb::math::Vector4& point)
{
    multiplyModelView(ModelView::createTranslation(point[0], point[1], point[2]));
}

void scaleBy(double factor)
{
    multiplyModelView(ModelView::createScaling(factor));
}

void turnAbout(const zeb::math::Vector4& axis, double degree)
{
    // createRotation() turns the other way.
    multiplyModelView(ModelView::createRotation(axis.normalized(), -degree * M_PI / 180));
}

} // namespace zeb::scene
