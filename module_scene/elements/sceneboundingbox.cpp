/*
 * Lets the user shape a box in two ways that must not set each other off. A transform of the whole
 * element goes through placeCube(), which rebuilds the box from the standard cube and puts the
 * handles on its corners. A transform of one handle goes through takeCornerTo() to moveCorner(),
 * which reshapes the box and leaves the element's transform as it is. The box itself is kept in
 * scene coordinates.
 */
#include "module_scene/elements/sceneboundingbox.h"

#include "module_scene/elements/handle.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QCoreApplication>

using zeb::math::Box4;
using zeb::math::Vector4;

namespace zeb::scene {

namespace {

// Centre and full side lengths, so the corners lie at plus and minus 25.
const Box4 Cube({0, 0, 0, 1}, {50, 50, 50, 0});

Vector4 getPosition(const SceneElement::Matrix& matrix)
{
    // The matrix is stored column by column, so elements 12 to 14 are the translation.
    return {matrix[12], matrix[13], matrix[14], 1};
}

SceneElement::Matrix translationTo(const Vector4& position)
{
    return SceneElement::Matrix::createTranslation(position[0], position[1], position[2]);
}

} // namespace

const QString SceneBoundingBox::TypeName = "BoundingBox";
const bool SceneBoundingBox::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &SceneBoundingBox::createElement);

SceneBoundingBox::SceneBoundingBox()
    : SceneElement(QCoreApplication::translate("SceneBoundingBox", "BoundingBox"))
    , m_Box(Cube)
{
    m_ViewOrientationEnabled = false;
    m_Reparentable = false;
    m_Manipulator = true;
    // The box must hold the cube by now, as each handle reads its starting corner from it.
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
    // One copy serves both the test and the drawing, so a change in between cannot slip in.
    const Box4 box = getBox();
    if (box.isEmpty())
        return;
    multiplyModelView(getTransformMatrix().getInverse());
    usePlainColors();
    glColor3f(0, 1, 1);
    drawBoxEdges(box);
}

void SceneBoundingBox::setFutureTransform(const Matrix& change)
{
    // The box already shows the proposed place, while the element's own transform is still the old
    // one.
    SceneElement::setFutureTransform(change);
    placeCube(getFutureTransformMatrix());
}

void SceneBoundingBox::setTransformMatrix(const Matrix& transform)
{
    placeCube(transform);
    SceneElement::setTransformMatrix(transform);
}

void SceneBoundingBox::followScale(const Matrix& transform, double factor)
{
    // Scales the box as it stands. Going through placeCube() would turn a box that the user has
    // shaped back into a cube.
    m_Box = getBox().scaled(factor);
    SceneElement::setTransformMatrix(transform);
}

void SceneBoundingBox::placeCube(const Matrix& transform)
{
    const Box4 box = Cube.transformed(transform);
    m_Box = box;
    // The base class version is called by name on purpose: the handle's own override would report
    // the move to moveCorner() and reshape the box in the middle of this loop. Children that are
    // no handles are passed over.
    for (const auto& child : getChilds())
        if (auto* const handle = dynamic_cast<Dragger*>(child.get()))
            handle->SceneElement::setTransformMatrix(translationTo(box.getVertex(handle->getCorner())));
}

/// Worked out in the box's own frame, where its sides are parallel to the axes.
void SceneBoundingBox::moveCorner(unsigned corner, const Vector4& position)
{
    const Matrix toBox = getTransformMatrix().getInverse();
    const Vector4 moved = toBox * position;
    // Corners are numbered so that opposite ones differ by 4: corner 6 faces corner 2.
    const Vector4 opposite = toBox * getBox().getVertex((corner + 4) % 8);
    Vector4 center = (moved + opposite) * 0.5;
    center[3] = 1;
    // Negative when the corner has passed the opposite one, so that both keep their numbers.
    Vector4 size;
    // The cube tells on which side of the middle the corner belongs. With the opposite corner at x
    // = -25, a positive corner dragged to 45 gives centre 10 and size 70; dragged past it to -35,
    // centre -30 and size -10.
    for (unsigned i = 0; i < 3; ++i)
        size[i] = Cube.getVertex(corner)[i] > 0 ? moved[i] - opposite[i] : opposite[i] - moved[i];
    m_Box = Box4(center, size).transformed(getTransformMatrix());
    getBox().dump();
}

SceneBoundingBox::Dragger::Dragger(SceneBoundingBox* box, unsigned corner)
    : SceneElement(QCoreApplication::translate("SceneBoundingBox", "BoundingBoxDragger"))
    , m_Corner(corner)
{
    m_ViewOrientationEnabled = false;
    m_Reparentable = false;
    m_Manipulator = true;
    placeAt(translationTo(box->getBox().getVertex(corner)));
}

void SceneBoundingBox::Dragger::drawGL()
{
    drawHandle();
}

void SceneBoundingBox::Dragger::setFutureTransform(const Matrix& change)
{
    SceneElement::setFutureTransform(change);
    takeCornerTo(getFutureTransformMatrix());
}

void SceneBoundingBox::Dragger::setTransformMatrix(const Matrix& transform)
{
    // Undo sets all eight; those that stay must not pull their corners back.
    if (!(transform == getTransformMatrix()))
        takeCornerTo(transform);
    // Comes last, because the comparison above needs the former matrix.
    SceneElement::setTransformMatrix(transform);
}

void SceneBoundingBox::Dragger::takeCornerTo(const Matrix& transform)
{
    // A handle may outlive its box.
    const auto parent = getParentSceneElement();
    // The cast gives null for a missing parent as well as for one of another type; the handle then
    // moves alone.
    if (auto* const box = dynamic_cast<SceneBoundingBox*>(parent.get()))
        box->moveCorner(m_Corner, getPosition(transform));
}

} // namespace zeb::scene
