/*
 * Attaches a reference plane to a model or a trajectory group, from given numbers or from points
 * picked in the scene. The toolbar button does not change the scene itself: it fits a plane to the
 * picked points and writes the result as a command call, which then passes through the same checks
 * in execute() as other calls. Lengths travel in mm between the two and become scene lengths in
 * execute(). The button is switched on and off by events about the points, the focus and the
 * structure lock.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "mesh/geometry.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_scene/gui/sceneelementparameterpanelfactory.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using namespace zeb::events;
using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::math::Vector4;
using zeb::scene::diagram::SceneReferencePlane;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "addreferenceplane";
constexpr char Icon[] = ":/module_diagram/image/addreferenceplane.png";
constexpr char WrongType[] = "A reference-plane can only be added to a model or a group!";
constexpr std::size_t FewestPoints = 3;

// Both the parameter panel and canCarryPlane() use this list, so a type added here is known to
// both.
QStringList getCarryingTypes()
{
    return {SceneVCGModel::TypeName, zeb::scene::trajectory::SceneTrajectoryGroup::TypeName};
}

bool canCarryPlane(const SceneElement& element)
{
    return getCarryingTypes().contains(element.getTypeName());
}

bool arePointsPickedOnFocus()
{
    const auto focused = _GlobalScene()->getFocusedNode();
    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    // The count has to be checked as well, since all_of() is true for an empty list.
    if (points.size() < FewestPoints || !focused || !canCarryPlane(*focused))
        return false;
    const bool isModel = focused->getTypeName() == SceneVCGModel::TypeName;
    return std::all_of(points.begin(), points.end(), [&](const auto& point) {
        // For a focused model each point must lie on that very model, for a group on an element
        // that it has as a child. One point elsewhere is enough to keep the button disabled.
        return isModel ? point->getElement() == focused.get() : focused->hasAsChild(point->getElement(), true);
    });
}

/// In mm, as the command takes it. None for points on one line.
std::optional<zeb::mesh::PlaneFit> fitPlaneTo(const Scene::PointList& picked)
{
    std::vector<vcg::Point3<double>> points;
    for (const auto& point : picked) {
        // Picked points are in scene lengths. This factor turns them into mm, and toSceneLengths()
        // in execute() turns the base back.
        const auto position = point->getPoint() * _GlobalScene()->getMeasuring();
        points.emplace_back(position[0], position[1], position[2]);
    }
    return zeb::mesh::fitPlane(points);
}

/// What is left of a 0 after rounding is 0.
QString toArguments(const vcg::Point3<double>& point)
{
    QStringList numbers;
    for (int axis = 0; axis < 3; ++axis)
        numbers << zeb::util::exactArgument(Vector4::clean(point[axis]));
    // A base of (0, 0, 12.5) becomes three numbers joined by commas, so two such texts fill the
    // six number parameters.
    return numbers.join(',');
}

/// Runs the command for the plane through the picked points.
void addReferencePlane(QAction*, CommandGUIDescriptor*)
{
    // Focus and points are read anew, since the state of the button only tells how they were at
    // the last event.
    const auto focused = _GlobalScene()->getFocusedNode();
    if (!focused)
        return warn("There is no element focused!");
    if (!canCarryPlane(*focused))
        return warn(WrongType);
    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    if (points.size() < FewestPoints)
        return warn("Please select at least three points to build a reference plane!");
    const auto plane = fitPlaneTo(points);
    if (!plane)
        return warn("The selected points lie on one line, so they define no reference plane!");
    // The order is that of the parameter set: name, origin, normal. One arg() call puts in all
    // four texts, so an element name that contains "%3" is not itself replaced.
    Overseer::executeNativeCommand(QString("%1(%2,%3,%4)")
                                       .arg(Name, zeb::util::quoteArgument(focused->getName()),
                                            toArguments(plane->base), toArguments(plane->normal)));
}

AbstractParameter* createNumber(const QString& name, const QString& description, const QString& initial = "0")
{
    auto* const parameter = new Parameter<double>(name, description);
    parameter->setDefaultParameterForDefaultGUI(initial);
    return parameter;
}

/// Attaches the scene's one reference plane to a model or a group.
class AddReferencePlane : public Command
{
public:
    AddReferencePlane()
        : Command(new CommandDescriptor("Adds a reference plane", Name),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 15, Name,
                                           QObject::tr("Add reference plane"), new QIcon(Icon)))
    {
        m_ExecutionMode = Ordered;
        createParameterSet();
        getCommandGUIDescriptors().front()->setShortcut(QKeySequence("R"));
        getCommandGUIDescriptors().push_back(mp_Button);
        mp_Button->setShortcut(QKeySequence("Ctrl+R"));
        mp_Button->setGUIOpenFunction(&addReferencePlane);
        // The button stays off until checkEnabled() finds enough points on the focused element.
        mp_Button->enableQAction(false);
        for (const unsigned long event : {POINTS_SELECTED, POINTS_DESELECTED, POINTS_REPLACED, SCENE_ELEMENT_FOCUSED})
            listen(this, event, &AddReferencePlane::checkEnabled);
        for (const unsigned long event : {SCENE_STRUCTURE_LOCKED, SCENE_STRUCTURE_UNLOCKED})
            listen(this, event, &AddReferencePlane::structureLockChanged);
    }

    // Without this, a later event would call a command that no longer exists.
    ~AddReferencePlane() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override
    {
        const auto scene = _GlobalScene();
        // Taken before the search and held until execute() ends, so that the answer of find()
        // still holds when the new plane is added.
        const SceneLocker locker(scene.get(), SceneLocker::LOCK_SCENE);
        if (SceneReferencePlane::find())
            return warn("There can only be one reference plane in the scene!");
        QString name;
        zeb::math::Vector3 given;
        Vector4 normal;
        // The values are read in the order in which createParameterSet() adds them.
        const bool isRead = readParameters(mp_SelectedParameterSet, name, given[0], given[1], given[2], normal[0],
                                           normal[1], normal[2]);
        const zeb::math::Vector3 base = toSceneLengths(*scene, given);
        // The length tests three coordinates at once, since a single NaN or infinite one makes it
        // not finite.
        if (!isRead || !std::isfinite(base.length()))
            return refuse(4000, "Parameter failure");
        const auto element = scene->getSceneElement(name);
        if (!element)
            return warn("An element with given name is not part of this scene!");
        if (!canCarryPlane(*element))
            return warn(WrongType);
        // Also one whose length underflows or overflows.
        if (!std::isnormal(normal.length()))
            return warn("Not a valid normal for a reference plane!");

        const zeb::util::ZPointer plane(new SceneReferencePlane(element.get(), SceneReferencePlane::TypeName));
        // The fourth component 1 makes the base a point in homogeneous coordinates, so that a
        // translation moves it.
        plane->setPlaneBase({base[0], base[1], base[2], 1});
        plane->setPlaneNormal(normal);
        scene->addElement(plane.get());
        element->addChild(plane.get(), true);
        // Points left selected would keep the button enabled, although a second plane is refused.
        scene->clearSelectedPoints();
    }

private:
    void createParameterSet()
    {
        // The order of the parameters is fixed by two other places: the reading in execute() and
        // the call written by addReferencePlane().
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<QString>("element", "name of the element where to assign the reference plane",
                                                QString(), true, &m_PanelFactory));
        for (const QString axis : {"x", "y", "z"})
            set.addParameter(createNumber("v" + axis, axis + " position of the origin point, in mm"));
        // The initial normal is (0, 0, 1), since three zeros would have no length and be refused.
        for (const QString axis : {"x", "y", "z"})
            set.addParameter(
                createNumber("n" + axis, axis + " direction of the plane normal", axis == "z" ? "1" : "0"));
        getParameterSets() = {set};
    }

    // While the structure is locked, the && stops at the flag and the scene is not asked for its
    // points.
    void checkEnabled(const Event*) { mp_Button->enableQAction(!m_StructureLocked && arePointsPickedOnFocus()); }

    void structureLockChanged(const Event* event)
    {
        // Both lock events must carry a bool that is true for a locked structure, as the cast is
        // not checked. The button is updated at once and does not wait for the next change of the
        // points.
        m_StructureLocked = *static_cast<const bool*>(event->getData());
        checkEnabled(event);
    }

    std::atomic<bool> m_StructureLocked{false};
    SceneElementParameterPanelFactory m_PanelFactory{getCarryingTypes()};
    // Member initialisers run before the body of the constructor, which already needs the button.
    CommandGUIDescriptor* const mp_Button = new CommandGUIDescriptor(
        CommandGUIDescriptor::TOOLBAR, QObject::tr("Drawing"), 200, Name, "Attach reference plane", new QIcon(Icon));
};

// Initialising this constant registers the command, so no other code has to do it.
const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<AddReferencePlane>();

} // namespace

} // namespace zeb::commands::diagram
