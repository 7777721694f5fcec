/*
 * Checks whether a simple or an advanced run may start, writes its path as the arguments of a
 * command and executes that. Both starts refuse with a warning at the first obstacle, ask about
 * displaced models last, stop the playback and go on to launch. There a savepoint is created
 * before the calculation, and the models are put back to where they stood if they were moved
 * meanwhile. A failed calculation throws when the start came from a thread other than the
 * application's; on that thread launch hands the command over and returns.
 */
#include "module_trajectory/trajectorystart.h"

#include "kernel/main/command/command.h"
#include "kernel/main/command/future.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_history/historyhandler.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/commands/tools/commandtext.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/playbackturn.h"
#include "module_trajectory/results/displacements.h"
#include "module_trajectory/search/trajectorysettings.h"

#include <QDateTime>
#include <QMessageBox>
#include <QScopedValueRollback>
#include <QThread>

using namespace zeb::scene::trajectory;
using namespace zeb::scene;
using zeb::commands::trajectory::buildCommand;
using zeb::commands::trajectory::listCoordinates;
using zeb::main::Command;
using zeb::main::Overseer;
using zeb::main::refuseWithWarning;
using zeb::util::exactArgument;

namespace zeb::trajectory {

namespace {

/// The window goes on while the savepoint is written, and so takes the second half of a double click on Start.
thread_local bool t_IsLaunching = false;

/// Whether the start may go on although proper motion has left models displaced.
bool mayLeaveDisplaced(const QString& title)
{
    // With stacking, displacements add up from run to run, as the user has asked.
    if (TrajectorySettings::read().useStackingForProperMotion || findDisplaced().empty())
        return true;
    // Nobody can answer a question in batch mode, so the run is refused instead.
    if (Overseer::isBatchMode()) {
        refuseWithWarning("The proper motion has not been reverted - abort!");
        return false;
    }
    const QString question = QObject::tr("The proper motion has not been reverted. Do you you really want to start %1?")
                                 .arg(title.toLower());
    // No is the answer until the user gives another. The lambda writes to this local variable, so
    // the call has to wait until the box is closed.
    int answer = QMessageBox::No;
    zeb::util::runOnApplicationThread(
        [&] { answer = QMessageBox::question(nullptr, title, question, QMessageBox::Yes | QMessageBox::No); });
    if (answer == QMessageBox::No)
        return false;
    acceptDisplacements();
    return true;
}

bool isGroupWithReferencePlane(const ElementHandle& element)
{
    // The search stays with the direct children, as the warnings say; a plane deeper in the group
    // doesn't count.
    return element->getTypeName() == SceneTrajectoryGroup::TypeName &&
           element->findFirstChildOfType("SceneReferencePlane", false);
}

bool hasGroupWithReferencePlane(const Scene& scene)
{
    const SceneElement::List elements = scene.getElementList();
    return std::any_of(elements.begin(), elements.end(), &isGroupWithReferencePlane);
}

/// Whether all stations of a path, each with so many coordinates, are the same.
bool leadsNowhere(const QStringList& coordinates, int perStation)
{
    // Moving the list on by one station compares each station with the next. With 3 values each,
    // 0,0,0,5,0,0 becomes 5,0,0,0,0,0 and differs, so the path leads somewhere; 5,0,0,5,0,0 stays
    // the same. A path A, B, A passes too, although it ends where it began.
    return coordinates == coordinates.mid(perStation) + coordinates.mid(0, perStation);
}

/// The arguments with which both calculations begin.
QStringList listArguments(const SceneElement& element, double lambda, const QStringList& coordinates)
{
    // The name is quoted because it may contain spaces. The coordinates form one argument in
    // brackets, such as [0,0,0,5,0,0], however many stations there are.
    return {zeb::util::quoteArgument(element.getName()), exactArgument(lambda), '[' + coordinates.join(',') + ']'};
}

/// For a long result this takes seconds, in which the window goes on. The calculation is to find the models as they
/// stand now, whichever step or triangle the user has looked at meanwhile.
void createSavepoint(const QString& name)
{
    const auto scene = _GlobalScene();
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_TRANSFORM | SceneLocker::LOCK_STRUCTURE);
    // Noted before the writing begins, as this is the state with which the calculation has to
    // start.
    const Poses poses = getPoses(scene->getSceneElementsOfType(SceneVCGModel::TypeName));
    const double scale = scene->getGlobalScalingFactor();
    zeb::history::HistoryHandler::getInstance()->executeCreateSavepoint(name, {}, nullptr);
    // Playback may have been started while the savepoint was written, and would move the models
    // again after they are put back.
    zeb::util::runOnApplicationThread(&stopPlayback);
    // The noted poses hold lengths of the old scale. If the scene was rescaled meanwhile they no
    // longer fit, and the models stay where they are.
    if (scene->getGlobalScalingFactor() == scale && !areTaken(poses))
        takePoses(poses);
}

void launch(const QString& savepointName, const QString& commandName, const QStringList& arguments)
{
    // Resets the flag on every way out, also when the failure below throws; otherwise this thread
    // could never start again.
    const QScopedValueRollback launching(t_IsLaunching, true);
    const QString command = buildCommand(commandName, arguments);
    // The time replaces the %1 in the name. The savepoint comes before both commands, so it holds
    // the scene from before the run.
    createSavepoint(savepointName.arg(QDateTime::currentDateTime().toString()));
    Overseer::executeCommand("selectsceneelements", Command::Application, true);
    if (QThread::currentThread() == Overseer::getApplicationThread())
        return Overseer::executeNativeCommand(command);
    // On this thread, because the caller may be a run of the same command, whose turn it then shares.
    Overseer::executeCommand(command, Command::Inline, true);
    // The inline call has ended by now, so the state is final. A command that can't be found
    // counts as failed too.
    const Command* const calculation = Overseer::getModuleManager()->getCommand(commandName);
    if (!calculation || calculation->getFuture()->getState() == zeb::main::Future::Failed)
        throw std::runtime_error("the calculation has failed");
}

/// Why reference planes forbid a simple start, or nothing.
QString findPlaneInTheWay(const Scene& scene, const ElementHandle& element)
{
    if (isGroupWithReferencePlane(element))
        return "A referenceplane could not be a direct child of the moving element!";
    // While proper motion is on, a plane in any group of the scene is in the way, not just one in
    // the moving element.
    if (settings::AllowProperMotion.read() && hasGroupWithReferencePlane(scene))
        return "A referenceplane could not be a direct child of a group while proper motion is actived in simple "
               "trajectory mode!";
    return {};
}

} // namespace

void startTrajectory(SceneElement* element, double lambda)
{
    if (t_IsLaunching)
        return;
    // The window goes on during the question and the savepoint, so the element could be removed
    // meanwhile; the handle keeps hold of it.
    const ElementHandle held = element;
    const auto scene = _GlobalScene();
    const auto path = scene->getFirstSceneElementByType(ScenePath::TypeName);
    if (!path)
        return refuseWithWarning("ScenePath not found!");
    // Just the parents are searched: a group may be moved as a whole, but not one of its members.
    if (const auto group = element->findFirstParentOfType(SceneTrajectoryGroup::TypeName))
        return refuseWithWarning(
            QString("The selected element is part of trajectory group '%1' - abort!").arg(group->getName()));
    if (const QString objection = findPlaneInTheWay(*scene, held); !objection.isEmpty())
        return refuseWithWarning(objection);
    const SceneElement::List points = path->getChilds();
    if (points.size() < 2)
        return refuseWithWarning("No path defined");
    QStringList coordinates;
    // Dividing by the scene length of 1 gives the user's units. If 1 corresponds to 0.5 in the
    // scene, a coordinate of 3 is written as 6.
    for (const auto& point : points)
        coordinates += listCoordinates((point->getCenter() / toSceneLength(*scene, 1)).data());
    if (leadsNowhere(coordinates, 3))
        return refuseWithWarning("Path is to short - aborting!");
    // Comes after the other checks, so that the user isn't asked, and displacements aren't
    // accepted, for a start that is then refused.
    if (!mayLeaveDisplaced(QObject::tr("Trajectory")))
        return;

    // Models have to stand still before createSavepoint notes their poses. It stops playback once
    // more for one begun during the writing.
    zeb::util::runOnApplicationThread(&stopPlayback);
    launch(QObject::tr("Trajectory %1"), "starttrajectory", listArguments(*element, lambda, coordinates));
}

void startAdvancedTrajectory(double lambda)
{
    if (t_IsLaunching)
        return;
    const auto scene = _GlobalScene();
    const auto path = SceneTrianglePath::find(*scene);
    if (!path)
        return refuseWithWarning("SceneTrianglePath not found!");
    // The path hangs below the element that it moves, so the mover is found from there and not
    // passed in. A path without a parent gives none.
    const ElementHandle element = path->getParentSceneElement();
    if (!element || !isModelOrGroup(*element))
        return refuseWithWarning("Parent of SceneTrianglePath is not a model/group!");
    if (const auto group = element->findFirstParentOfType(SceneTrajectoryGroup::TypeName))
        return refuseWithWarning(
            QString("The selected element is part of trajectory group '%1' - abort!").arg(group->getName()));
    // Stricter than the simple start: here such a plane forbids the run whether or not proper
    // motion is on.
    if (hasGroupWithReferencePlane(*scene))
        return refuseWithWarning("A referenceplane could not be a direct child of a group in advanced trajectory!");
    const SceneTrianglePath::Triangles triangles = path->getTriangles();
    if (triangles.size() < 2)
        return refuseWithWarning("No path defined");
    QStringList coordinates;
    for (const auto& triangle : triangles)
        coordinates += listCoordinates(triangle->getMeasuredPoints());
    // A station is a triangle of three points with three coordinates each, so two triangles give
    // 18 values.
    if (leadsNowhere(coordinates, 9))
        return refuseWithWarning("Path is to short - aborting!");
    if (!mayLeaveDisplaced(QObject::tr("Advanced Trajectory")))
        return;

    zeb::util::runOnApplicationThread(&stopPlayback);
    QStringList arguments = listArguments(*element, lambda, coordinates);
    // The limits follow the arguments common to both calculations, in the order in which the path
    // gives them.
    for (const double limit : path->getSceneLimits())
        arguments << exactArgument(limit);
    launch(QObject::tr("Advanced Trajectory %1"), "starttriangletrajectory", arguments);
}

} // namespace zeb::trajectory
