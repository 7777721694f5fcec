/*
 * Runs a calculation that moves a model or group along a path of points or triangles. A derived
 * command reads its arguments and calls calculate, which checks the scene, the mover and the
 * length of the path before it moves anything. It then opens an undo, puts the mover to its start
 * and gives the walk to run. There the tools and the scene are locked, a failure is held back
 * until everything is unlocked and announced, and the result goes out through the derived command.
 */
#include "module_trajectory/commands/trajectorycommand.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/util/timeprobe.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/handler.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/runguard.h"
#include "module_trajectory/search/movetest.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QApplication>

using namespace zeb::main;
using namespace zeb::trajectory;
using zeb::collision::CollisionHandler;
using zeb::collision::Handler;
using zeb::log::warn;
using zeb::scene::_GlobalScene;

namespace zeb::commands::trajectory {

namespace {

/// A longer way would fill the memory.
constexpr double MostSteps = 1e7;

CollisionHandler* getAlgorithm()
{
    return zeb::collision::CollisionTypes::getInstance()->getChoosenHandler();
}

/// From the first of them, in scene lengths. A slide magnifies what their last digits have lost far away, so the
/// difference is rounded, to about a millionth of a step, or of a path that is shorter, before anything is multiplied.
std::vector<Vector4> toPoints(const std::vector<double>& coordinates, double lambda, double scale)
{
    // The index i % 3 picks the same axis of the first point, so this is the largest difference
    // along one axis and not a distance in space.
    double longest = 0;
    for (std::size_t i = 0; i < coordinates.size(); ++i)
        longest = std::max(longest, std::abs(coordinates[i] - coordinates[i % 3]));
    const double finest = longest > 0 ? std::min(lambda, longest) : lambda;
    // Needs a lambda above zero, since zero has no logarithm. A finest length of 0.5 has the
    // logarithm -0.3, rounded down -1, which gives 10^7 and so keeps seven decimals.
    const double perUnit = std::pow(10, 6 - std::floor(std::log10(finest)));
    const auto getDistance = [&](std::size_t i) {
        // The difference has to be taken before the rounding. With a lambda of 0.5, 1000000.4 -
        // 1000000.1 can miss 0.3 by about 1e-10, and seven decimals take that off again.
        return std::round((coordinates[i] - coordinates[i % 3]) * perUnit) / perUnit * scale;
    };
    std::vector<Vector4> points;
    for (std::size_t i = 0; i + 2 < coordinates.size(); i += 3)
        points.emplace_back(getDistance(i), getDistance(i + 1), getDistance(i + 2), 1);
    return points;
}

/// Proper motion displaces others than the one that goes along the path.
zeb::scene::SceneElement::List getModels(const GroupBindingMap& byUnit)
{
    zeb::scene::SceneElement::List all;
    for (const auto& [unit, models] : byUnit)
        all.insert(all.end(), models->begin(), models->end());
    return all;
}

void resetProperMotionStacking(const GroupBindingMap& byUnit)
{
    // Units that are no trajectory groups fail the cast and are passed over.
    for (const auto& [unit, models] : byUnit)
        if (auto* const group = dynamic_cast<zeb::scene::trajectory::SceneTrajectoryGroup*>(unit.get()))
            group->resetStacking();
}

/// Why the element, which is no unit or one without models, goes along no path.
QString describeImmovable(const zeb::scene::SceneElement& element)
{
    using zeb::scene::trajectory::SceneTrajectoryGroup;
    // Asked first, because a member of a group can well be a model, and then the group is the
    // reason to name.
    if (const auto group = element.findFirstParentOfType(SceneTrajectoryGroup::TypeName))
        return QString("The selected element is part of trajectory group '%1' - abort!").arg(group->getName());
    return element.getTypeName() == SceneTrajectoryGroup::TypeName ? "The group has no models"
                                                                   : "Scene element is not a model";
}

void signalFinish()
{
    // Widgets may be used only on the application's thread, so the signal is posted there
    // whichever thread the run is on.
    zeb::util::postToApplicationThread([] {
        QApplication::beep();
        QApplication::beep();
        if (QWidget* const window = Overseer::getMainWindow())
            QApplication::alert(window, 0);
    });
}

} // namespace

template <class Step>
TrajectoryCommand<Step>::TrajectoryCommand(CommandDescriptor* descriptor, const char* missingElement)
    : Command(descriptor)
    , m_MissingElement(missingElement)
{
    m_ExecutionMode = Ordered;
    m_Abortable = true;
}

template <class Step>
void TrajectoryCommand<Step>::addParameterSets(const QString& setName, const QString& nameDescription,
                                               const std::vector<AbstractParameter*>& further)
{
    ParameterSet set(Plain, setName);
    set.addParameter(new Parameter<QString>("name", nameDescription));
    set.addParameter(new Parameter<double>("lambda", "The lambda for the trajectory"));
    set.addParameter(new Parameter<std::vector<double>>(QObject::tr("trajectory"), QObject::tr("x y z vectors")));
    for (AbstractParameter* parameter : further)
        set.addParameter(parameter);
    getParameterSets().push_back(set);

    // The second set goes on from the filled first one, so the number comes last, behind all
    // further parameters. readArguments finds it by that place.
    set.setID(WithStartNumber);
    set.setParameterSetName(QString());
    set.addParameter(new Parameter<int>("number", "the number of the inital calculation of points to start with"));
    getParameterSets().push_back(set);
}

template <class Step>
bool TrajectoryCommand<Step>::readArguments(Arguments& arguments) const
{
    const ParameterSet* const set = getSelectedParameterSet();
    // The start number is read by its index, since a derived command may have put its own
    // parameters before it. With one of them the list has five entries and the number is at 4.
    const bool areRead = readParameters(set, arguments.name, arguments.lambda, arguments.coordinates) &&
                         (getSelectedID() != WithStartNumber ||
                          readParameter(set, set->getParameterList().size() - 1, arguments.startNumber));
    // An empty list passes here, as 0 % 3 is 0. It is refused in calculate, which asks for two
    // points.
    const bool arePoints = areRead && arguments.coordinates.size() % 3 == 0;
    if (!arePoints)
        refuse(4000, areRead ? "You have to enter [x,y,z,x,y,z...]" : "Parameter failure");
    return arePoints;
}

template <class Step>
bool TrajectoryCommand<Step>::checkLambda(double lambda) const
{
    // Asked this way round, a lambda that is not a number is refused as well.
    if (lambda > 0)
        return true;
    refuseWithWarning("Lambda must be greater than zero.");
    return false;
}

template <class Step>
ElementHandle TrajectoryCommand<Step>::findElement(const QString& name) const
{
    const ElementHandle element = _GlobalScene()->getSceneElement(name);
    if (!element)
        refuseWithWarning(m_MissingElement);
    return element;
}

template <class Step>
void TrajectoryCommand<Step>::calculate(const Arguments& arguments)
{
    // Lives until calculate returns, so each early return below gives up the run through its
    // destructor.
    RunGuard guard(*this);
    if (!guard)
        return;
    if (_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName).size() < 2)
        return refuseWithWarning("trajectory is not possible, because more than one model is needed!");
    const ElementHandle mover = findElement(arguments.name);
    if (!mover)
        return;
    const std::vector<double>& coordinates = arguments.coordinates;
    WalkRequest request = createRequest(mover, arguments.lambda);
    // The mover must itself be a unit with models. A member of a group can be in the scene and
    // still be none.
    if (const auto unit = request.byUnit.find(mover); unit == request.byUnit.end() || unit->second->empty())
        return refuseWithWarning(describeImmovable(*mover));
    // The points hold only distances from the first one, so its place in the scene is kept here.
    if (!coordinates.empty())
        request.origin = Vector4(coordinates[0], coordinates[1], coordinates[2], 0) * request.scale;
    std::vector<Vector4> points = toPoints(coordinates, arguments.lambda, request.scale);
    if (points.size() < 2)
        return refuseWithWarning("path to short - return");
    // Lengths that have overflowed give no number, and are refused with it.
    const double steps = createWalk(request, points)->countSteps();
    // The comparison is negated on purpose: a count that is not a number fails it and is refused,
    // while steps > MostSteps would let it through.
    if (!(steps <= MostSteps) || !std::isfinite(request.origin.length()))
        return refuseWithWarning("Lambda too small!");
    // Before the present steps go for it.
    if (steps <= 0)
        return refuseWithWarning("Path is to short - aborting!");

    // Has to be made before moveToPoses. It takes in the models of all units, not just those of
    // the mover, because others can be displaced too.
    Undo undo = std::make_unique<zeb::scene::UndoOfMoves>(getModels(request.byUnit));
    zeb::scene::moveToPoses(getStart(*mover, arguments), false);
    // A walk goes on from where the mover stands.
    run(guard, request, *createWalk(request, std::move(points)), arguments.startNumber, std::move(undo));
}

template <class Step>
WalkRequest TrajectoryCommand<Step>::createRequest(const ElementHandle& mover, double lambda)
{
    WalkRequest request;
    request.mover = mover;
    TrajectoryHandler::getPreCollisionInformation(request.byModel, request.byUnit);
    request.algorithm = getAlgorithm();
    request.settings = TrajectorySettings::read();
    request.scale = zeb::scene::toSceneLength(*_GlobalScene(), 1);
    // From here on lambda is in scene lengths like the points, so both have to be multiplied by
    // the same scale.
    request.lambda = lambda * request.scale;
    // The three callbacks hold a pointer to this command, so no copy of the request may be used
    // after the command is gone.
    request.isStopped = [this] { return isAborted(); };
    request.updateText = [this](const QString& text) { updateText(text); };
    request.updateProcessed = [this](int percent) { updateProcessed(percent); };
    return request;
}

/// Only a run that did not get to its end leaves a warning.
template <class Step>
void TrajectoryCommand<Step>::tell(const WalkEnding& ending) const
{
    if (ending.kind == WalkEnding::Stuck)
        warn(describe(ending));
    else if (ending.kind != WalkEnding::NotBegun)
        Overseer::getOutputConsole()->appendText(describe(ending));
}

template <class Step>
void TrajectoryCommand<Step>::run(RunGuard& guard, const WalkRequest& request, Walk<Step>& walk, int startNumber,
                                  Undo undo)
{
    const bool signalsFinish = settings::SystemBeep.read();
    const zeb::util::TimeProbe stopwatch(true);
    getAlgorithm()->checkPrerequisites(request.mover, request.byUnit);
    Handler::getInstance()->deleteAllTimesteps();

    // Kept instead of let through, so that undo, locks, event and messages below are dealt with
    // after a failure as well. It is thrown again as the last thing.
    std::exception_ptr failure;
    try {
        guard.lockTools(events::PATH_CALCULATION_STARTED);
        checkAverageEdgeLength(request.byUnit, request.algorithm->getDistance(), request.scale);
        updateText("calculating points");
        // When the user has aborted, or the walk cannot be placed at the start number, the walk
        // does not run, but the ending below still takes place.
        if (!isAborted() && walk.placeAtStartNumber(startNumber)) {
            guard.lockScene();
            walk.run();
        }
    } catch (...) {
        failure = std::current_exception();
    }
    // Closed right after the walk and before the scene is unlocked, so that no later move can get
    // into the same undo.
    undo.reset();
    getAlgorithm()->stopAnyGlobalCollisionTools();
    guard.unlockScene();
    // Steps that the walk stored before it threw must not stay behind as if they were a finished
    // run.
    if (failure)
        Handler::getInstance()->deleteAllTimesteps();
    if (request.settings.useStackingForProperMotion)
        resetProperMotionStacking(request.byUnit);
    logDuration(stopwatch.getTotalElapsedTime());

    // Taken after a failure too, since announce has to tell the listeners that the run has ended.
    const WalkResult<Step> result = walk.takeResult();
    announce(result, *request.mover);
    tell(result.ending);
    if (signalsFinish && !isAborted() && !result.brokeLimit)
        signalFinish();
    if (failure)
        std::rethrow_exception(failure);
}

// The member functions are defined in this file and the header declares both instances extern.
// Another kind of step needs a line here and one there.
template class TrajectoryCommand<Vector4>;
template class TrajectoryCommand<TrianglePointer>;

} // namespace zeb::commands::trajectory
