/*
 * Adds a triangle to the scene's triangle path in two stages. The toolbar entry looks for corners
 * in the picked points, in the present step of the advanced result or in a triangle of the path,
 * and writes them into a command string together with the owner's name. Running that string leads
 * to execute(), which reads the numbers back, checks them and builds the nodes. The stages are
 * joined by this text alone, so its order, nine coordinates in the user's lengths and then the
 * name, has to agree with the parameter set.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_project/projectevents.h"
#include "module_scene/commands/select/removeselectedpoint.h"
#include "module_scene/gui/refresher.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/commands/tools/addingcommand.h"
#include "module_trajectory/commands/tools/commandtext.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using namespace zeb::scene::trajectory;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::math::Vector4;
using zeb::util::ZPointer;

namespace zeb::commands::trajectory {

namespace {

constexpr char CommandName[] = "addscenetriangle";

/// The corners are in the user's lengths.
void run(const SceneTriangle::Corners& corners, const ZPointer<SceneElement>& owner)
{
    if (owner)
        Overseer::executeNativeCommand(
            buildCommand(CommandName, listCoordinates(corners) << zeb::util::quoteArgument(owner->getName())));
}

/// The group of the model on which the point lies, or else its element; null when that is gone.
ZPointer<SceneElement> findBody(const Scene& scene, const SelectedPoint& point)
{
    // The name is looked up afresh and the result compared by address, so another element that has
    // taken over the name does not pass for the one that was picked.
    const auto element = scene.getSceneElement(point.getElementName());
    if (point.isElementDeleted() || element.get() != point.getElement())
        return {};
    const auto group = element->findFirstParentOfType(SceneTrajectoryGroup::TypeName);
    // The condition covers both tests: a point on a SceneVCGModel inside a group yields the group,
    // while a point on an element of another type in that group yields the element itself.
    return group && element->getTypeName() == SceneVCGModel::TypeName ? group : element;
}

/// Null unless they are three, and all on one body.
ZPointer<SceneElement> findCommonBody(const Scene& scene, const Scene::PointList& points)
{
    if (points.size() != 3)
        return {};
    // The size check above makes front() valid. If the first point has no body, the result is null
    // even when the other two have none either, because the null body is what gets returned.
    const auto body = findBody(scene, *points.front());
    const auto liesOnBody = [&](const auto& point) { return findBody(scene, *point) == body; };
    return std::all_of(points.begin(), points.end(), liesOnBody) ? body : ZPointer<SceneElement>();
}

// True tells openFromGUI() that the points were used and no other source is wanted; on false the
// selection is left as it was.
bool useSelectedPoints(Scene& scene)
{
    const Scene::PointList points = scene.getSelectedPoints();
    const auto body = findCommonBody(scene, points);
    if (!body)
        return false;
    SceneTriangle::Corners corners;
    // Runs through the twelve numbers of the matrix. std::copy_n returns the place behind its last
    // write, so the three points start at 0, 4 and 8, one column for each corner.
    double* next = corners.data();
    // The points come without the scene's scaling.
    for (const auto& point : points)
        next = std::copy_n((point->getTransformedPoint() * scene.getMeasuring()).data(), 4, next);
    // The corners are copied out and the body is found by now, so nothing below needs the
    // selection any more.
    zeb::commands::scene::takeAwaySelectedPoints();
    // execute() accepts a model or a group as owner, so a body of another kind is replaced by the
    // group above it, if there is one.
    const auto group = body->findFirstParentOfType(SceneTrajectoryGroup::TypeName);
    run(corners, group && !isModelOrGroup(*body) ? group : body);
    return true;
}

/// For corners that were on the owner while the models stood as in `poses`: adds them where they are on it now.
void runOnOwner(const SceneTriangle::Corners& corners, const Poses& poses, const ZPointer<SceneElement>& owner)
{
    if (!owner)
        return;
    SceneTriangle::Corners present = corners;
    // The first recorded pose among the owner's models stands for the movement of the whole owner.
    // Without a recorded pose the corners are taken as they are.
    if (const Poses recorded = selectPoses(poses, getMovingModels(*owner)); !recorded.empty()) {
        const auto& [model, pose] = *recorded.begin();
        // Undoing the old place and applying the present one carries the corners along: with a
        // model shifted from x = 10 to x = 25, a corner at x = 12 lies at 2 on the model and so
        // comes to 27.
        const SceneElement::Matrix now = getPose(*model).getPlace();
        // A product would cost a copy its last digits.
        if (!isSamePlace(now, pose.getPlace()))
            present = now * pose.getPlace().getInverse() * corners;
    }
    // Up to here the corners are in scene lengths; run() writes them in the user's lengths, and
    // readCorners() turns them back.
    run(SceneTriangle::toUserLengths(present), owner);
}

auto getAdvancedResult()
{
    return zeb::trajectory::TrajectoryHandler::getInstance()->getAdvancedTrajectoryInfo()->getSnapshot();
}

bool canUseTriangleOfCurrentTimestep()
{
    const auto result = getAdvancedResult();
    // Position 0 does not count as a chosen step, so the entry then turns to a triangle of the
    // path.
    return !result.steps.empty() && result.position != 0;
}

void useTriangleOfCurrentTimestep(const Scene& scene)
{
    const auto result = getAdvancedResult();
    const unsigned long step = result.position;
    // The check that precedes this call does not compare the position with the number of steps, so
    // it is done here before indexing.
    if (step >= result.steps.size())
        return;
    // The lists beside the steps may be shorter than these, so their sizes are checked on their
    // own. A step without matrices gets empty poses, which leaves its corners unmoved in
    // runOnOwner().
    if (step < result.isProperMotion.size() && result.isProperMotion[step])
        return warn(QString("Elements were moved by proper motion in this timestep (%1) - abort.").arg(step));
    // The triangle goes to the parent that the path already has, since execute() turns down a
    // different one.
    if (const auto path = SceneTrianglePath::find(scene))
        runOnOwner(result.steps[step], step < result.matrices.size() ? result.matrices[step] : Poses(),
                   path->getParentSceneElement());
}

/// The focused triangle, or the last one of the path; null without a path.
ZPointer<SceneTriangle> findTriangleToCopy(const Scene& scene)
{
    const auto path = SceneTrianglePath::find(scene);
    if (!path)
        return {};
    const auto focused = scene.getFocusedNode();
    if (auto* const triangle = dynamic_cast<SceneTriangle*>(focused.get()))
        return triangle;
    const SceneTrianglePath::Triangles triangles = path->getTriangles();
    return triangles.empty() ? ZPointer<SceneTriangle>() : triangles.back();
}

/// Appends a triangle, given in the user's lengths, to the path of a model or group, and records with it how all
/// models stand. The entry takes the corners from three picked points, from the present step of the advanced
/// result, or from a triangle of the path: the first of these that there is.
class AddSceneTriangle : public AddingCommand
{
public:
    AddSceneTriangle()
        : AddingCommand(
              new CommandDescriptor(QObject::tr("Adds a triangle to the advanced collision path"), CommandName),
              new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Trajectory"), 70, CommandName,
                                       QObject::tr("Add triangle"),
                                       new QIcon(":/module_trajectory/image/addscenetriangle.png")))
        , m_Refresher([this] { updateGUIState(); })
    {
        using namespace zeb::events;
        addParameterSets();
        getEntry().setShortcut(QKeySequence("Ctrl+P, Ctrl+T"));
        // Choosing the entry runs openFromGUI(), which finds the corners and then issues the
        // command with its arguments.
        getEntry().setGUIOpenFunction([](QAction*, CommandGUIDescriptor*) { openFromGUI(); });
        getEntry().enableQAction(false);
        // These events can change one of the three sources or the focus, and with them whether the
        // entry has something to add.
        m_Refresher.follow({POINTS_SELECTED, POINTS_DESELECTED, POINTS_REPLACED, SCENE_ELEMENT_ADDED,
                            SCENE_ELEMENT_REMOVED, SCENE_ELEMENT_CHILD_ADDED, SCENE_ELEMENT_FOCUSED,
                            ADVANCEDPOINTS_CHANGED, ADVANCEDPOSITION_CHANGED, PROJECT_LOADED});
    }

    void execute() override
    {
        if (getSelectedID() != 0)
            return warn("Invalid parameterset specified!");
        const auto scene = _GlobalScene();
        std::array<Vector4, 3> corners;
        QString name;
        // The corners take the parameters 0 to 8, so the name follows at 9.
        if (!readCorners(*scene, corners) || !readParameter(mp_SelectedParameterSet, 9, name))
            return refuse(4000, "Parameter failure");

        // Taken before the owner is looked up and kept until the method returns, so that the
        // lookup, the checks and the insertion fall under one lock.
        const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
        const auto owner = scene->getSceneElement(name);
        if (!owner || !isModelOrGroup(*owner))
            return refuse(4000, QString("Element with name '%1' not found or is not a model/group!").arg(name));
        auto path = SceneTrianglePath::find(*scene);
        // The first triangle settles the parent of the path. Another owner is turned down here,
        // before a node has been created.
        if (path && path->getParentSceneElement() != owner)
            return warn("Invalid element. All triangles must have the same parent!");

        const ZPointer<SceneTriangle> triangle = new SceneTriangle(SceneTriangle::TypeName);
        triangle->setPoints(corners[0], corners[1], corners[2]);
        // Records where the models stand at this moment. runOnOwner() needs it when this triangle
        // is copied after its owner has moved.
        triangle->setElementMatrices(getPoses(scene->getSceneElementsOfType(SceneVCGModel::TypeName)));
        // With the first triangle the path itself is made and hung below the owner, so that the
        // triangle has a parent to go to.
        if (!path) {
            path = new SceneTrianglePath(SceneTrianglePath::TypeName);
            scene->addElement(path.get());
            owner->addChild(path.get(), true);
        }
        path->addChild(triangle.get(), true);
        scene->addElement(triangle.get());
        // While it keeps the focus, this triangle is the one that findTriangleToCopy() picks.
        scene->setFocus(triangle.get());
    }

private:
    void addParameterSets()
    {
        const QString descriptions[] = {QObject::tr("%1-part of the 1st point"),
                                        QObject::tr("%1-part of the 2nd point"),
                                        QObject::tr("%1-part of the 3rd point")};
        ParameterSet byCorners(0, QString());
        // Declares x1, y1, z1, x2 and so on up to z3. readCorners() reads them by index in this
        // order, and listCoordinates() writes them in it.
        for (int corner = 0; corner < 3; ++corner)
            for (const QString axis : {"x", "y", "z"})
                byCorners.addParameter(
                    new Parameter<double>(axis + QString::number(corner + 1), descriptions[corner].arg(axis)));
        byCorners.addParameter(new Parameter<QString>("element", QObject::tr("name of the element to bind")));
        ParameterSet byTriangle(1, QString());
        byTriangle.addParameter(new Parameter<QString>("element", QObject::tr("name of the triangle to clone")));
        getParameterSets() = {byCorners, byTriangle};
    }

    /// In scene lengths.
    bool readCorners(const Scene& scene, std::array<Vector4, 3>& corners) const
    {
        std::size_t next = 0;
        for (Vector4& corner : corners) {
            zeb::math::Vector3 given;
            for (unsigned axis = 0; axis < 3; ++axis)
                if (!readParameter(mp_SelectedParameterSet, next++, given[axis]))
                    return false;
            corner = Vector4(toSceneLengths(scene, given));
        }
        // One sum tests all nine numbers, as a NaN or an infinity in one of them carries over into
        // a length: a NaN in y2 spoils the cross product. Numbers so large that the product
        // overflows are refused as well. Corners on one line give 0 and pass.
        return std::isfinite((corners[2] - corners[0]).cross(corners[1] - corners[0]).length() + corners[0].length());
    }

    void updateGUIState()
    {
        const auto scene = _GlobalScene();
        // Has to ask for the same three sources that openFromGUI() tries, or the entry would be
        // offered with nothing to add or withheld despite a source.
        getEntry().enableQAction(findCommonBody(*scene, scene->getSelectedPoints()) ||
                                 canUseTriangleOfCurrentTimestep() || findTriangleToCopy(*scene));
    }

    static void openFromGUI()
    {
        const auto scene = _GlobalScene();
        if (useSelectedPoints(*scene))
            return;
        // A step of the advanced result takes precedence for good: when it is refused for proper
        // motion, no triangle of the path is copied in its place.
        if (canUseTriangleOfCurrentTimestep())
            useTriangleOfCurrentTimestep(*scene);
        else if (const auto source = findTriangleToCopy(*scene))
            runOnOwner(source->getTransformedPoints(), source->getElementMatrices(), source->getOwnerElement());
    }

    zeb::gui::Refresher m_Refresher;
};

// Registration happens as the initializer of this constant, so no other code has to call it.
const bool isRegistered =
    zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<AddSceneTriangle>();

} // namespace

} // namespace zeb::commands::trajectory
