/*
 * Draws the two results of the TrajectoryHandler, one as points and one as triangle outlines.
 * resultChanged() merely marks the vertices stale and asks for a redraw; the next drawGL() that
 * needs them has getVertices() build them from a snapshot of the result. The present step is read
 * at each drawing and drawn bolder on top, so a change of position redraws without a rebuild.
 */
#include "module_trajectory/elements/resultpaths.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/listen.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_trajectory/elements/unlitscope.h"
#include "module_trajectory/results/advancedtrajectoryinfo.h"
#include "module_trajectory/results/trajectoryinfo.h"
#include "module_trajectory/search/trajectorysettings.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

using zeb::main::Event;
using zeb::main::EventManager;
using zeb::trajectory::TrajectoryHandler;
using zeb::trajectory::settings::ResultTriangles;

namespace zeb::scene::trajectory {

const QString SceneTrajectoryPath::TypeName = "SceneTrajectoryPath";
const QString SceneTriangleTrajectoryPath::TypeName = "SceneTriangleTrajectoryPath";

namespace {

// The type names have to be defined above these, since statics of one source file are initialised
// in the order in which they are written.
const SceneElementFactory::Register SimpleType(SceneTrajectoryPath::TypeName, &SceneTrajectoryPath::createElement);
const SceneElementFactory::Register AdvancedType(SceneTriangleTrajectoryPath::TypeName,
                                                 &SceneTriangleTrajectoryPath::createElement);

const zeb::trajectory::TrajectoryInfo& getSimpleResult()
{
    return *TrajectoryHandler::getInstance()->getTrajectoryInfo();
}

const zeb::trajectory::AdvancedTrajectoryInfo& getAdvancedResult()
{
    return *TrajectoryHandler::getInstance()->getAdvancedTrajectoryInfo();
}

/// A step without a flag is an ordinary one.
bool isFlagged(const zeb::trajectory::StepList<bool>& flags, std::size_t step)
{
    return step < flags.size() && flags[step];
}

} // namespace

// The first position becomes the origin, and the differences are taken in double before they are
// narrowed. With a start at 1000000, a position of 1000000.01 is kept as 0.01, whereas floats of
// that size lie 0.0625 apart.
void ResultPath::Vertices::add(const double* position, bool isProperMotion)
{
    if (m_Vertices.empty())
        m_Start = {position[0], position[1], position[2], 1};
    const auto fromStart = [&](int axis) { return float(position[axis] - m_Start[axis]); };
    m_Vertices.push_back(
        {{255, std::uint8_t(isProperMotion ? 0 : 84), 20, 255}, {fromStart(0), fromStart(1), fromStart(2)}});
}

void ResultPath::Vertices::draw(unsigned mode, std::size_t first, std::size_t count) const
{
    if (count == 0)
        return;
    const MatrixScope matrix;
    moveTo(m_Start);
    // glInterleavedArrays() changes the client's array state, which the pop below restores for
    // whatever is drawn next. GL_C4UB_V3F means four colour bytes and then three floats, so the
    // fields of Vertex must keep this order.
    glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
    glInterleavedArrays(GL_C4UB_V3F, sizeof(Vertex), m_Vertices.data());
    glDrawArrays(mode, GLint(first), GLsizei(count));
    glPopClientAttrib();
}

ResultPath::ResultPath(const QString& name, unsigned long positionEvent)
    : SceneElement(name)
{
    m_Internal = true;
    m_Transformable = false;
    m_Reparentable = false;
    // Steps that repeat a place move no model, and would else bring no new picture.
    const auto redraw = [self = getWeakHandle()](const Event*) {
        if (const auto element = self.lock())
            element->informObservers(nullptr);
    };
    EventManager::registerEventFunction(positionEvent, new EventManager::Function(redraw), this, nullptr);
}

ResultPath::~ResultPath()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

void ResultPath::resultChanged()
{
    m_AreVerticesStale = true;
    informObservers(nullptr);
}

const ResultPath::Vertices& ResultPath::getVertices()
{
    // The flag is cleared before the vertices are made. A result that changes meanwhile sets it
    // again and is picked up at the next drawing; clearing it afterwards would lose that change.
    if (m_AreVerticesStale.exchange(false))
        m_Vertices = createVertices();
    return m_Vertices;
}

SceneTrajectoryPath::SceneTrajectoryPath(const QString& name)
    : ResultPath(name, events::POSITION_CHANGED)
{
}

ResultPath::Vertices SceneTrajectoryPath::createVertices() const
{
    const auto result = getSimpleResult().getSnapshot();
    Vertices vertices;
    vertices.reserve(result.steps.size());
    for (std::size_t step = 0; step < result.steps.size(); ++step)
        vertices.add(result.steps[step].data(), isFlagged(result.isProperMotion, step));
    return vertices;
}

void SceneTrajectoryPath::drawGL()
{
    const Vertices& points = getVertices();
    const UnlitScope unlit;
    usePointSize(3);
    points.draw(GL_POINTS);
    // The position is read apart from the vertices and may lie beyond them, as it does for an
    // empty result; then no step is marked.
    if (const unsigned long position = getSimpleResult().getPosition(); position < points.size()) {
        usePointSize(6);
        points.draw(GL_POINTS, position, 1);
    }
}

SceneTriangleTrajectoryPath::SceneTriangleTrajectoryPath(const QString& name)
    : ResultPath(name, events::ADVANCEDPOSITION_CHANGED)
    , m_TriangleInterval(ResultTriangles.read())
{
    zeb::main::listen(this, events::SETTINGS_CHANGED, &SceneTriangleTrajectoryPath::settingsChanged);
}

SceneTriangleTrajectoryPath::~SceneTriangleTrajectoryPath()
{
    // The base class does this too, but only after m_TriangleInterval has gone, which
    // settingsChanged() uses.
    EventManager::unregisterAllEventFunctionsOf(this);
}

void SceneTriangleTrajectoryPath::settingsChanged(const Event*)
{
    if (const unsigned interval = ResultTriangles.read(); m_TriangleInterval.exchange(interval) != interval)
        resultChanged();
}

ResultPath::Vertices SceneTriangleTrajectoryPath::createVertices() const
{
    const unsigned interval = m_TriangleInterval;
    // An interval of 0 would keep createOutlines() at the first step, so it goes with a count of
    // 0. Otherwise the end of the result is the limit.
    return createOutlines(0, interval, interval == 0 ? 0 : SIZE_MAX);
}

ResultPath::Vertices SceneTriangleTrajectoryPath::createOutlines(std::size_t first, std::size_t interval,
                                                                 std::size_t count)
{
    const auto result = getAdvancedResult().getSnapshot();
    Vertices vertices;
    // Ten steps with an interval of 4 give the triangles 0, 4 and 8, each as three lines of two
    // corners, so 18 vertices.
    for (std::size_t step = first; step < result.steps.size() && count > 0; step += interval, --count)
        for (const unsigned corner : {0, 1, 1, 2, 2, 0})
            vertices.add(&result.steps[step](0, corner), isFlagged(result.isProperMotion, step));
    return vertices;
}

void SceneTriangleTrajectoryPath::drawGL()
{
    if (m_TriangleInterval == 0)
        return;
    const UnlitScope unlit;
    useLineWidth(1);
    getVertices().draw(GL_LINES);
    useLineWidth(3);
    // Made anew each time, as the position moves without making the stored vertices stale. A
    // position past the end gives no vertices, and draw() then returns at once.
    createOutlines(getAdvancedResult().getPosition(), 1, 1).draw(GL_LINES);
}

} // namespace zeb::scene::trajectory
