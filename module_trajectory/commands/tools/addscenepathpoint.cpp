/*
 * Adds a point to the collision path of the scene, from typed coordinates or from the tool bar.
 * The tool bar entry does not touch the scene itself: it builds the text of this same command with
 * a position filled in and has it executed, so both ways end in execute. There the point is made
 * first, then the scene is locked, the path is found or created, and the point is attached to it.
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/tree/scenelocker.h"
#include "module_trajectory/commands/tools/addingcommand.h"
#include "module_trajectory/commands/tools/commandtext.h"
#include "module_trajectory/elements/scenepath.h"
#include "module_trajectory/moduletrajectory.h"

using namespace zeb::main;
using namespace zeb::scene::trajectory;
using namespace zeb::scene;
using zeb::util::ZPointer;

namespace zeb::commands::trajectory {

namespace {

// Used for the descriptor, the tool bar entry and the command text, so that the text built for the
// tool bar names this very command.
constexpr char CommandName[] = "addscenepathpoint";

/// Appends a point, given in scene lengths, to the simple path, which it makes when there is none.
class AddScenePathPoint : public AddingCommand
{
public:
    AddScenePathPoint()
        : AddingCommand(new CommandDescriptor(QObject::tr("Adds a point to the collision path"), CommandName),
                        new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Trajectory"), 10,
                                                 CommandName, QObject::tr("Add point to path"),
                                                 new QIcon(":/module_trajectory/image/addscenepathpoint.png")))
    {
        ParameterSet set(0, QString());
        for (const char* const axis : {"x", "y", "z"})
            set.addParameter(new Parameter<double>(axis, QObject::tr("%1-part of the new point").arg(axis)));
        getParameterSets() = {set};
        // The two key strokes are pressed one after the other, not together.
        getEntry().setShortcut(QKeySequence("Ctrl+P, Ctrl+A"));
        getEntry().setGUIOpenFunction([](QAction*, CommandGUIDescriptor*) { openFromGUI(); });
    }

    void execute() override
    {
        // One test of the length covers the three coordinates, because an infinite or NaN part
        // makes the length infinite or NaN as well. It comes before any change, so a refused point
        // leaves the scene untouched.
        zeb::math::Vector3 position;
        if (!readParameters(mp_SelectedParameterSet, position[0], position[1], position[2]) ||
            !std::isfinite(position.length()))
            return refuse(4000, "Parameter failure");
        const ZPointer<SceneElement> point = new ScenePathPoint(ScenePathPoint::TypeName);
        point->setTransformMatrix(SceneElement::Matrix::createTranslation(position[0], position[1], position[2]));

        const auto scene = _GlobalScene();
        // The lock is held until the method returns, so looking for the path, creating it and
        // attaching the point happen under one lock.
        const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
        ZPointer<SceneElement> path = scene->getFirstSceneElementByType(ScenePath::TypeName);
        if (!path) {
            path = new ScenePath(ScenePath::TypeName);
            scene->addElement(path.get());
        }
        // The point joins the scene first and is then placed under the path. A path made just
        // above has been added to the scene by now as well.
        scene->addElement(point.get());
        path->addChild(point, true);
    }

private:
    /// The new point starts on the focused element.
    static void openFromGUI()
    {
        const auto focused = _GlobalScene()->getFocusedNode();
        // The focused element is tested before its centre is asked for. With nothing focused, or
        // with an element that cannot be transformed, a default-constructed vector is used
        // instead.
        const auto position = focused && focused->isTransformable() ? focused->getCenter() : SceneElement::Vector();
        Overseer::executeNativeCommand(buildCommand(CommandName, listCoordinates(position.data())));
    }
};

// Registration runs when this constant is initialised, together with the other static objects.
const bool isRegistered =
    zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<AddScenePathPoint>();

} // namespace

} // namespace zeb::commands::trajectory
