/*
 * Shows a plane fitted to faces as a grid, a line along its normal and the projected faces. A new
 * plane takes its normal, base, frame and area from a MeanPlane; a loaded one starts empty and
 * gets them from loadFrom(). Setters announce changes of colours and flags, and drawOnReference()
 * reads these anew for each drawing.
 */
#include "module_fittingtools/scenefittingplane.h"

#include "module_fittingtools/drawing.h"
#include "module_fittingtools/geometry/gridlines.h"
#include "module_fittingtools/gui/scenefittingplanegui.h"
#include "module_scene/gl/glscopes.h"

using namespace zeb::fittingtools;

namespace zeb::scene::fittingtools {

namespace {

/// As the outlines of its columns and rows: unlike lines, these can be lifted off the area in which they lie.
void drawGrid(const GridLines& x, const GridLines& y)
{
    if (x.count == 0 || y.count == 0)
        return;
    // The last column or row stops at the end of the extent: if at() gives 2 and then 3 while the
    // end is 2.5, it runs from 2 to 2.5.
    const auto behind = [](const GridLines& lines, int i) { return std::min(lines.at(i + 1), lines.end); };
    // With culling, the grid could vanish when it is seen from its back.
    glDisable(GL_CULL_FACE);
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    glEnable(GL_POLYGON_OFFSET_LINE);
    // Twice the offset that drawArea() uses, so that the grid also stays in front of the area.
    glPolygonOffset(-2, -2);
    for (int i = 0; i < x.count; ++i)
        glRectd(x.at(i), y.first, behind(x, i), y.end);
    for (int i = 0; i < y.count; ++i)
        glRectd(x.first, y.at(i), x.end, behind(y, i));
}

} // namespace

const QString SceneFittingPlane::TypeName = "SceneFittingPlane";
const SceneElementFactory::Register SceneFittingPlane::m_Register(TypeName, &createElement);

SceneFittingPlane::SceneFittingPlane(SceneElement* source, const QString& name)
    : FittedElement(source, name)
{
    m_Serializable = true;
    m_HasScalingFactor = true;
    m_HasCustomGUI = true;
    m_Reparentable = false;
}

SceneFittingPlane::SceneFittingPlane(SceneElement* source, MeanPlane plane, const QString& name)
    : SceneFittingPlane(source, name)
{
    // Normalising a vector of no length would divide by zero, hence the substitute.
    m_FittedNormal = plane.normal == Point() ? Point(0, 0, 1) : normalized(plane.normal);
    m_Base = toPosition(plane.base);
    // Needs the normal set above and the triangles, so it must run before the area is moved away
    // below.
    m_Frame = findPlaneFrame(*m_FittedNormal, plane.base, plane.area);
    setArea(std::move(plane.area));
}

SceneFittingPlane::~SceneFittingPlane()
{
    announceDeletion();
}

SceneElement* SceneFittingPlane::createElement()
{
    return new SceneFittingPlane(nullptr, QString());
}

QString SceneFittingPlane::getCustomTitle()
{
    return QCoreApplication::translate("SceneFittingPlane", "%1 [Fitting Plane]").arg(getName());
}

QWidget* SceneFittingPlane::createCustomGUI()
{
    return (new zeb::gui::fittingtools::SceneFittingPlaneGUI(this))->getDockWidget();
}

SceneElement::Vector SceneFittingPlane::getPlaneNormal() const
{
    // Neither a fitted normal nor a model yet: the fourth component of 1 tells this answer from a
    // direction, which has 0 there.
    if (!m_FittedNormal && !getReferenceElement())
        return {0, 0, 0, 1};
    const Vector normal = toDirection(m_FittedNormal ? *m_FittedNormal : m_Frame.orientation.getNormal());
    // A difference has no negative zeros.
    return m_Inverted ? Vector() - normal : normal;
}

void SceneFittingPlane::setColor(zeb::util::Guarded<QColor>& stored, const QColor& color)
{
    if (!color.isValid())
        return;
    stored = color;
    triggerPropertyChange();
}

void SceneFittingPlane::setFlag(std::atomic<bool>& stored, bool value)
{
    // exchange() returns the former value, so setting a flag to what it already is stays silent.
    // That also ends the round when a panel showing the flag sets it again.
    if (stored.exchange(value) != value)
        triggerPropertyChange();
}

void SceneFittingPlane::setArea(Triangles area)
{
    m_Area = std::move(area);
    // Keeps the drawn corners in step with the triangles, three for each, even if an area was set
    // before.
    m_Corners.clear();
    m_Corners.reserve(3 * m_Area.size());
    for (const auto& triangle : m_Area)
        for (const Point& corner : triangle.p)
            m_Corners.emplace_back(corner);
}

void SceneFittingPlane::drawOnReference()
{
    // The area has to come first: drawGrid() leaves polygons in outline mode, in which the area
    // would show only the edges of its triangles.
    if (m_AreaVisible)
        drawArea();
    if (m_PlaneVisible)
        drawPlane();
}

void SceneFittingPlane::drawArea() const
{
    // The area of flat faces lies exactly on them.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(-1, -1);
    setDrawingColor(getAreaColor());
    // Saves the vertex array settings, so that no pointer to m_Corners remains set after the
    // drawing.
    glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
    glEnableClientState(GL_VERTEX_ARRAY);
    glVertexPointer(3, GL_FLOAT, 0, m_Corners.data());
    glDrawArrays(GL_TRIANGLES, 0, GLsizei(m_Corners.size()));
    glPopClientAttrib();
}

void SceneFittingPlane::drawPlane() const
{
    moveTo(m_Base);
    turnDrawing(m_Frame.orientation);
    // The centre counts along the axes of the plane, so this move must follow the turn.
    moveTo({m_Frame.center[0], m_Frame.center[1], 0, 1});

    const QColor color = getPlaneColor();
    const double step = 1 / getScalingFactor();
    setDrawingColor(color);
    drawGrid(coverExtent(m_Frame.xMin, m_Frame.xMax, step), coverExtent(m_Frame.yMin, m_Frame.yMax, step));

    setDrawingColor(color.lighter(120));
    useLineWidth(2);
    glBegin(GL_LINES);
    glVertex3d(0, 0, 0);
    glVertex3d(0, 0, 100);
    glEnd();
}

} // namespace zeb::scene::fittingtools
