/*
 * Shows a box with a handle on each of its eight corners and keeps the two in step. Moving the
 * element transforms a fixed cube and sets the handles on its corners. Dragging a handle works the
 * other way: it passes its new position to moveCorner(), which builds the box anew. Both leave
 * m_Box in scene coordinates.
 */
#include "module_scene/sceneboundingbox.h"

#include "module_scene/handle.h"
#include "module_scene/sceneelementfactory.h"

#include <QCoreApplication>

#include <GL/gl.h>

using zeb::math::Box4;
using zeb::math::Vector4;

namespace zeb::scene {

namespace {

const Box4 Cube({0, 0, 0, 1}, {50, 50, 50, 0});

Vector4 getPosition(const SceneElement::Matrix& matrix)
{
    // The matrix is stored column by column, as OpenGL expects, so the translation is in elements
    // 12 to 14.
    return {matrix[12], matrix[13], matrix[14], 1};
}

} // namespace

const QString SceneBoundingBox::TypeName = "BoundingBox";
// Runs at program start and uses TypeName, which therefore has to be defined above it.
const bool SceneBoundingBox::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &SceneBoundingBox::createElement);

SceneBoundingBox::SceneBoundingBox()
    : SceneElement(QCoreApplication::translate("SceneBoundingBox", "BoundingBox"))
    , m_Box(Cube)
{
    m_ViewOrientationEnabled = false;
    m_Reparentable = false;
    m_Manipulator = true;
    // The order matters: setFutureTransform() takes the first child for corner 0, the second for
    // corner 1 and so on. Each handle reads its place from m_Box, which is already set here.
    for (unsigned corner = 0; corner < 8; ++corner)
        attachHandle(this, new Dragger(this, corner));
}

SceneElement* SceneBoundingBox::createElement()
{
    return new SceneBoundingBox;
}

/// The corners are scene coordinates, so the element's own transform is taken back.
void SceneBoundingBox::drawGL()
{
    if (m_Box.isEmpty())
        return;
    glMultMatrixd(m_Transform.getInverse().data());
    glDisable(GL_LIGHTING);
    glEnable(GL_COLOR_MATERIAL);
    glColor3f(0, 1, 1);
    drawBoxEdges(m_Box);
}

void SceneBoundingBox::setFutureTransform(const Matrix& change)
{
    SceneElement::setFutureTransform(change);
    m_Box = Cube.transformed(m_FutureTransform);
    unsigned corner = 0;
    for (const auto& handle : getChilds()) {
        const Vector4& position = m_Box.getVertex(corner++);
        handle->setTransformMatrix(Matrix::createTranslation(position[0], position[1], position[2]));
    }
}

/// Worked out in the box's own frame, where its sides are parallel to the axes.
void SceneBoundingBox::moveCorner(unsigned corner, const Vector4& position)
{
    const Matrix toBox = m_Transform.getInverse();
    const Vector4 moved = toBox * position;
    // Corners four apart lie opposite each other, as 1 and 5 or 6 and 2. This corner stays where
    // it is.
    const Vector4 opposite = toBox * m_Box.getVertex((corner + 4) % 8);
    Vector4 center = (moved + opposite) * 0.5;
    center[3] = 1;
    Vector4 size;
    // The absolute value keeps the size positive when a corner is dragged past the opposite one.
    // From 30 and -10 come a centre of 10 and a size of 40.
    for (unsigned i = 0; i < 3; ++i)
        size[i] = std::abs(moved[i] - opposite[i]);
    m_Box = Box4(center, size).transformed(m_Transform);
    m_Box.dump();
}

SceneBoundingBox::Dragger::Dragger(SceneBoundingBox* box, unsigned corner)
    : SceneElement(QCoreApplication::translate("SceneBoundingBox", "BoundingBoxDragger"))
    , mp_Box(box)
    , m_Corner(corner)
{
    m_ViewOrientationEnabled = false;
    m_Reparentable = false;
    m_Manipulator = true;
    const Vector4& position = box->getBox().getVertex(corner);
    // All three start at the corner, so the first drag counts from there.
    m_Transform = m_FutureTransform = m_PastTransform =
        Matrix::createTranslation(position[0], position[1], position[2]);
}

void SceneBoundingBox::Dragger::drawGL()
{
    drawHandle();
}

void SceneBoundingBox::Dragger::setFutureTransform(const Matrix& change)
{
    // Goes first, because the position passed on is read from m_FutureTransform.
    SceneElement::setFutureTransform(change);
    mp_Box->moveCorner(m_Corner, getPosition(m_FutureTransform));
}

} // namespace zeb::scene
