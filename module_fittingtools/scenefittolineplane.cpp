/*
 * Previews a plane that contains the line between two points and turns about it. setDegree()
 * stores the angle and announces the change; getPlaneNormal() and drawOnReference() both work from
 * that angle and the two fixed points.
 */
#include "module_fittingtools/scenefittolineplane.h"

#include "module_fittingtools/drawing.h"
#include "module_fittingtools/geometry/gridlines.h"

using namespace zeb::fittingtools;

namespace zeb::scene::fittingtools {

namespace {

// One range serves both directions, so the grid is square and each step adds one line along either
// axis.
void drawGrid(const GridLines& lines)
{
    glBegin(GL_LINES);
    for (int i = 0; i < lines.count; ++i) {
        glVertex2d(lines.at(i), lines.first);
        glVertex2d(lines.at(i), lines.end);
        glVertex2d(lines.first, lines.at(i));
        glVertex2d(lines.end, lines.at(i));
    }
    glEnd();
}

} // namespace

const QString SceneFitToLinePlane::TypeName = "SceneFitToLinePlane";
// The type name is registered, but its creator yields no element, so callers of the factory must
// expect null for it.
const SceneElementFactory::Register SceneFitToLinePlane::m_Register(TypeName,
                                                                    []() -> SceneElement* { return nullptr; });

SceneFitToLinePlane::SceneFitToLinePlane(SceneElement* reference, const Vector& first, const Vector& second,
                                         const QString& name)
    : FittedElement(reference, name)
    , m_First(first)
    , m_Second(second)
{
    m_Focusable = false;
    m_Internal = true;
    m_HasScalingFactor = true;
}

void SceneFitToLinePlane::setDegree(double degree)
{
    m_Degree = degree;
    triggerPropertyChange();
}

SceneElement::Vector SceneFitToLinePlane::getPlaneNormal() const
{
    return toDirection(getTurnedNormal(toPoint(m_First), toPoint(m_Second), m_Degree));
}

void SceneFitToLinePlane::drawOnReference()
{
    const Point first = toPoint(m_First);
    const Point second = toPoint(m_Second);
    glColor3d(1, 0.7, 0);
    glBegin(GL_LINES);
    glVertex3dv(first.v);
    glVertex3dv(second.v);
    glEnd();

    // In two turns, so that the grid does not spin within its plane while the user turns that.
    moveTo(toPosition(first));
    turnDrawing({normalized(first - second), m_Degree});
    // The later turn reaches the grid first: it is laid into the plane of 0 degrees and then
    // turned about the line.
    turnDrawing(Orientation::fromNormal(getTurnedNormal(first, second, 0)));
    glColor3d(1, 1, 0);
    // Dividing by the factor keeps the size the same in scaled units: a factor of 2 gives 5 units
    // of the model.
    drawGrid(surroundOrigin(10 / getScalingFactor()));
}

} // namespace zeb::scene::fittingtools
