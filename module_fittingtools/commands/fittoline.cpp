/*
 * Cuts a model with a plane through two points and adds the cut as up to two lines, left and
 * right, below the model. The toolbar entry goes through useSelectedElement(), which puts a
 * preview plane under the model and opens a dialog. Typed commands go through execute(), which
 * reads a Cut from one of three parameter sets, checks it, and has findLines() intersect the mesh
 * and trace the lines. Both ways use up the points selected in the scene, except for the set that
 * lists its points itself.
 */
#include "module_fittingtools/commands/fittoline.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_fittingtools/geometry/planeframe.h"
#include "module_fittingtools/geometry/tracing.h"
#include "module_fittingtools/gui/fittolinegui.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_fittingtools/scenefittingline.h"
#include "module_scene/commands/select/removeselectedpoint.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::fittingtools;
using namespace zeb::main;
using namespace zeb::scene::fittingtools;
using namespace zeb::scene;
using zeb::log::logError;
using zeb::math::Vector4;
using zeb::util::ZPointer;

namespace zeb::commands::fittingtools {

namespace {

/// How far the second point may be from the plane through the first.
constexpr double PlaneTolerance = 1e-5;
// Shorter traces are dropped, and when both are that short the command reports that no line was
// found.
constexpr std::size_t FewestPoints = 4;

const bool isRegistered = ModuleFittingTools::ModuleFittingToolsFactory::registerCommand<FitToLine>();

// Lets a function that returns an optional refuse and leave in one statement.
std::nullopt_t refused(const QString& text)
{
    refuse(text);
    return std::nullopt;
}

ZPointer<SceneElement> createLine(SceneElement* model, const Polyline& points, bool isRight)
{
    auto* const line = new SceneFittingLine(model, points, getLineLength(points), isRight ? "right" : "left");
    // Takes hold of the line at once, so that it is owned while its colour is set and when it is
    // returned.
    const ZPointer<SceneElement> handle(line);
    // A factor of 200 halves the brightness, so the right line can be told from the left one.
    if (isRight)
        line->setLineColor(line->getLineColor().darker(200));
    return handle;
}

} // namespace

FitToLine::FitToLine()
    : FittingCommand(
          new CommandDescriptor(QObject::tr("Fits two selected points over an element to two lines"), CommandName),
          new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Fitting Tools"), 10, CommandName,
                                   QObject::tr("Fit to line"), new QIcon(":/module_fittingtools/image/fittoline.png")))
{
    using namespace zeb::events;
    m_Abortable = true;
    createParameterSets();
    // The entry opens the preview dialog instead of a form for the parameters.
    getCommandGUIDescriptors().front()->setGUIOpenFunction([this](auto...) { useSelectedElement(); });
    for (const unsigned long event : {POINTS_SELECTED, POINTS_DESELECTED, POINTS_REPLACED})
        listen(this, event, &FitToLine::pointsChanged);
}

FitToLine::~FitToLine()
{
    // The event manager would otherwise go on calling a command that no longer exists.
    EventManager::unregisterAllEventFunctionsOf(this);
}

// Only the list carries the two points itself. The other two sets take them from the selection and
// differ in how the normal is given: by coordinates or by an angle.
void FitToLine::createParameterSets()
{
    ParameterSet byNormal(ByNormal, QString());
    byNormal.addParameter(createNameParameter());
    for (const char* axis : {"x", "y", "z"})
        byNormal.addParameter(new Parameter<double>(axis, QObject::tr("the %1 coordinate of the normal").arg(axis)));

    ParameterSet byList(ByList, QString());
    byList.addParameter(createNameParameter());
    byList.addParameter(
        new Parameter<std::vector<double>>(QObject::tr("vector of [first point, second point, normal]"),
                                           QObject::tr("[first point,second point,normal] like [x,y,z,x,y,z,x,y,z]")));

    ParameterSet byAngle(ByAngle, QString());
    byAngle.addParameter(createNameParameter());
    byAngle.addParameter(new Parameter<double>("angle", QObject::tr("the angle in degree for the normal")));
    getParameterSets() = {byNormal, byList, byAngle};
}

void FitToLine::focusChanged()
{
    const Model model = asModel(getFocusedElement());
    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    // The size is tested first, so front() and back() are never asked of an empty list.
    const bool isReady = model && points.size() == 2 && points.front()->getElement() == model.get() &&
                         points.back()->getElement() == model.get();
    disableGUIDescriptors(getCommandGUIDescriptors(), !isReady);
}

void FitToLine::useSelectedElement()
{
    const Model model = asModel(getFocusedElement());
    if (!model)
        return logError("Focused element is not a model");
    // An open dialog has its preview plane below the model, and that plane is what marks the model
    // as taken.
    if (model->findFirstChildOfType(SceneFitToLinePlane::TypeName, false))
        return logError(QString("FitToLine for element '%1' is currently enabled").arg(model->getName()));
    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    if (points.size() != 2)
        return logError("Please select only two points");
    const Vector4& first = points.front()->getOriginalPoint();
    const Vector4& second = points.back()->getOriginalPoint();
    if (first == second)
        return logError("The two selected points are equal");
    // Also true for different points in one line with the origin, such as (1, 0, 0) and (2, 0, 0).
    if (first.cross(second).length() == 0)
        return logError("The cross product of both points is zero");

    // Comes after all the checks, so a refused start leaves the selection as it was.
    zeb::commands::scene::takeAwaySelectedPoints();
    openDialog(model, first, second);
}

void FitToLine::openDialog(const Model& model, const Vector4& first, const Vector4& second)
{
    const ZPointer<SceneFitToLinePlane> preview(new SceneFitToLinePlane(model.get(), first, second, "FitToLinePlane"));
    // If the model has been removed meanwhile, addUnder() has already refused and no window is
    // opened.
    if (!addUnder(model, preview.get()))
        return;
    QWidget* const window = Overseer::getWorkspaceWindow("Fit to line", new gui::fittingtools::FitToLineGUI(preview));
    m_Dialogs.add(window);
    // Changing the flags hides a window, so this has to come before show().
    window->setWindowFlags(window->windowFlags() | Qt::WindowStaysOnTopHint);
    window->show();
}

std::optional<FitToLine::Cut> FitToLine::readList() const
{
    QString name;
    std::vector<double> list;
    if (!readParameters(getSelectedParameterSet(), name, list))
        return refused("Parameter failure");
    // Guards the fixed indices below: 0 to 2 are the first point, 3 to 5 the second and 6 to 8 the
    // normal.
    if (list.size() != 9)
        return refused(
            "Parameter failure - the vector has to be [first point,second point,normal] like [x,y,z,x,y,z,x,y,z]");
    return Cut{name, {list[0], list[1], list[2]}, {list[3], list[4], list[5]}, {list[6], list[7], list[8]}};
}

std::optional<FitToLine::Cut> FitToLine::takeSelectedPoints() const
{
    Cut cut;
    double angle = 0;
    const ParameterSet* const set = getSelectedParameterSet();
    const bool isByAngle = getSelectedID() == ByAngle;
    if (isByAngle ? !readParameters(set, cut.name, angle)
                  : !readParameters(set, cut.name, cut.normal[0], cut.normal[1], cut.normal[2]))
        return refused("Parameter failure");

    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    if (points.size() != 2)
        return refused("You have to select two points");
    const auto element = _GlobalScene()->getSceneElement(cut.name);
    for (const auto& point : points)
        if (element && point->getElement() != element.get())
            return refused(QString("The selected points are not on '%1'").arg(cut.name));
    // The local list is a copy, so the points can still be read once the selection is empty.
    _GlobalScene()->clearSelectedPoints();
    cut.first = toPoint(points.front()->getOriginalPoint());
    cut.second = toPoint(points.back()->getOriginalPoint());
    // Has to wait for both points, as the angle is meant relative to them.
    if (isByAngle)
        cut.normal = getTurnedNormal(cut.first, cut.second, angle);
    return cut;
}

void FitToLine::execute()
{
    std::optional<Cut> cut = getSelectedID() == ByList ? readList() : takeSelectedPoints();
    if (!cut)
        return;
    const Model model = findModel(cut->name);
    if (!model)
        return;

    // Held to the end, so the mesh is cut and the lines are added under the same lock; addUnder()
    // takes the scene lock within it.
    const SceneLocker locker(_GlobalScene().get(), SceneLocker::LOCK_STRUCTURE);
    updateProcessed(-1);
    // With unit length the difference of the two products is a distance. For the normal (0, 0, 2)
    // and points 0.000006 apart in z it is 0.000006 and passes, whereas without this step it would
    // be 0.000012 and be refused.
    cut->normal = normalized(cut->normal);
    // Written as a negated comparison so that a result that is not a number is refused as well.
    if (!(std::abs(dot(cut->normal, cut->second) - dot(cut->normal, cut->first)) <= PlaneTolerance))
        return refuse("normal not allowed");

    const auto lines = findLines(*model, *cut);
    const auto isLine = [](const Polyline& line) { return line.size() >= FewestPoints; };
    for (const Polyline& line : lines)
        if (isLine(line) && !addUnder(model, createLine(model.get(), line, &line == &lines.back())))
            return;
    updateProcessed(100);
    // After an abort, missing lines say nothing about the model, so there is no refusal.
    if (!isAborted() && std::none_of(lines.begin(), lines.end(), isLine))
        refuse(QString("No line was found on '%1'").arg(cut->name));
}

// The left line comes first and the right one last. Without a mesh both are empty, which execute()
// reports as no line found.
std::array<Polyline, 2> FitToLine::findLines(const SceneVCGModel& model, const Cut& cut)
{
    if (!model.getMeshModel())
        return {};
    // The plane is given by its unit normal and its distance from the origin: for the normal (0,
    // 0, 1) and the first point (3, 4, 5) that is 5.
    const Section section = intersectPlane(model.getMeshModel()->m_Mesh, cut.normal, dot(cut.normal, cut.first),
                                           [this] { return isAborted(); });
    // The length passed here follows the resolution of the mesh: average edges of 0.5 give 1.5.
    // The callback returns false to stop, the reverse of the one above, which returns true.
    return traceLines(section, cut.first, cut.second, 3 * model.getAverageEdgeLength(1000), [this](int percent) {
        updateProcessed(percent);
        return !isAborted();
    });
}

} // namespace zeb::commands::fittingtools
