/*
 * Draws the simple path as a line strip through the centres of its children, and each point as a
 * small pyramid that turns reddish when focused. The path takes its shape from the children
 * whenever it is drawn, so it stores no coordinates of its own. PathElement hands visibility down
 * to the children and keeps it in the project.
 */
#include "module_trajectory/elements/scenepath.h"

#include "kernel/log/warn.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_trajectory/elements/unlitscope.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::log::warn;

namespace zeb::scene::trajectory {

const QString ScenePath::TypeName = "ScenePath";
const QString ScenePathPoint::TypeName = "ScenePathPoint";

namespace {

const SceneElementFactory::Register PathType(ScenePath::TypeName, &ScenePath::createElement);
const SceneElementFactory::Register PointType(ScenePathPoint::TypeName, &ScenePathPoint::createElement);

constexpr float MarkerSize = 5;

struct MarkerColors
{
    GLfloat base[3];
    GLfloat apex[3];
};
constexpr MarkerColors Plain = {{0, 0.5f, 0.5f}, {0, 0.9f, 0.9f}};
constexpr MarkerColors Focused = {{0.5f, 0.2f, 0.2f}, {0.9f, 0.6f, 0.6f}};

/// It stands 1 high on a square of edge 1.
void drawPyramid(const MarkerColors& colors)
{
    // The corners run counter-clockwise seen from the apex. The sides follow that order and the
    // two base triangles reverse it, so every face is wound to point outwards.
    constexpr GLfloat Base[4][2] = {{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {-0.5f, 0.5f}};
    glBegin(GL_TRIANGLES);
    for (int side = 0; side < 4; ++side) {
        glColor3fv(colors.base);
        glVertex2fv(Base[side]);
        glVertex2fv(Base[(side + 1) % 4]);
        glColor3fv(colors.apex);
        glVertex3f(0, 0, 1);
    }
    glColor3fv(colors.base);
    for (const int corner : {3, 2, 0, 0, 2, 1})
        glVertex2fv(Base[corner]);
    glEnd();
}

} // namespace

PathElement::PathElement(const QString& name)
    : SceneElement(name)
{
    m_Serializable = true;
    m_Transformable = false;
    m_Reparentable = false;
}

void PathElement::setVisible(bool visible)
{
    SceneElement::setVisible(visible);
    for (const auto& child : getChilds())
        child->setVisible(visible);
}

void PathElement::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile*, const std::atomic<bool>&)
{
    writer->writeTextElement("visible", QString::number(isVisible()));
}

void PathElement::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene, std::atomic<bool>& abort)
{
    if (reader->name() == "visible")
        SceneElement::loadFrom(reader, archive, scene, abort);
}

ScenePath::ScenePath(const QString& name)
    : PathElement(name)
{
}

void ScenePath::drawGL()
{
    const List children = getChilds();
    if (children.size() < 2)
        return;
    const UnlitScope unlit;
    const MatrixScope matrix;
    // The vertices are given relative to the first point, which keeps the numbers small when the
    // path lies far from the origin.
    const Vector first = children.front()->getCenter();
    moveTo(first);
    glColor3fv(Plain.apex);
    glBegin(GL_LINE_STRIP);
    for (const auto& child : children) {
        // A child of another type is left out, and the line runs straight on from the point before
        // it to the one after.
        if (child->getTypeName() == ScenePathPoint::TypeName)
            glVertex3dv((child->getCenter() - first).data());
        else
            warn(QString("SceneElement of type '%1' should not be part of the path!").arg(child->getTypeName()));
    }
    glEnd();
}

ScenePathPoint::ScenePathPoint(const QString& name)
    : SceneElement(name)
{
    m_Serializable = true;
    m_Reparentable = false;
    m_Intersectable = true;
    m_ViewOrientationEnabled = false;
    // Only for picking: the point does not count in the extent of the scene.
    m_BoundingBox = zeb::math::Box4({0, 0, 0, 1}, {MarkerSize, 2 * MarkerSize, MarkerSize, 0});
}

void ScenePathPoint::drawGL()
{
    const UnlitScope unlit;
    const MatrixScope matrix;
    // The calls act on the pyramid from last to first. Its apex at z = 1 is turned to y = -1,
    // lifted to 0 and stays there when scaled, while the base goes from 0 to 1 to 5. So the tip
    // touches the centre of the point.
    scaleBy(MarkerSize);
    moveTo({0, 1, 0, 1});
    turnAbout({1, 0, 0, 0}, 90);
    drawPyramid(isFocused() ? Focused : Plain);
}

} // namespace zeb::scene::trajectory
