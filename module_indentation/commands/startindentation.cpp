/*
 * Turns the parameters of the command into a grid job and starts it. The values pass through one
 * Arguments object: readArguments() fills it, check() tests it and converts the angles, and
 * createJob() looks up the models and builds the grid. Only then does execute() set a savepoint,
 * drop the old time steps and hand the job to the grid manager. A refusal at any stage ends the
 * command before those last steps.
 */
#include "module_indentation/commands/startindentation.h"

#include "kernel/main/parameter/readparameter.h"
#include "module_collision/handler.h"
#include "module_indentation/commands/require.h"
#include "module_indentation/gridbuilder.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/moduleindentation.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/userlengths.h"

using namespace zeb::indentation;
using namespace zeb::main;
using zeb::collision::Handler;
using zeb::scene::_GlobalScene;

namespace zeb::commands::indentation {

namespace {

const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<StartIndentation>();

/// As the user gives them: lengths in his units, angles in degrees.
struct Arguments
{
    // The static model, then the mobile one, then optionally the name of the indentation plane.
    QStringList names;
    double distance = 0;
    // In degrees until check() has converted them and in radians afterwards, whatever the names of
    // the fields say.
    Grid::ShieldInfo angles;
    std::vector<double> direction;
    QString type;
    // In percent of the distance at which the bounding spheres of the two models touch.
    int size = 0;
    double offset = 0;
    int parallel = 0;
};

// Values are matched to variables by place alone, so this order and these types must be those in
// which the constructor adds the parameters. The three angles around the direction axis come last,
// apart from the other angles.
bool readArguments(const ParameterSet* set, Arguments& arguments)
{
    Grid::ShieldInfo& angles = arguments.angles;
    return require(readParameters(set, arguments.names, arguments.distance, angles.radianPolarStepping,
                                  angles.radianAzimuthalStepping, angles.polarStart, angles.polarEnd,
                                  angles.azimuthalStart, angles.azimuthalEnd, arguments.direction, arguments.type,
                                  arguments.size, arguments.offset, arguments.parallel, angles.directionStepping,
                                  angles.directionSteppingStart, angles.directionSteppingEnd),
                   "Parameter failure");
}

// Changes the angles in place, through pointers, so it must run just once for each set of
// arguments: 180 becomes pi, and a second pass would shrink that again. An angle added to the
// parameters has to be listed here too.
void turnIntoRadians(Grid::ShieldInfo& angles)
{
    for (double* angle : {&angles.radianPolarStepping, &angles.radianAzimuthalStepping, &angles.polarStart,
                          &angles.polarEnd, &angles.azimuthalStart, &angles.azimuthalEnd, &angles.directionStepping,
                          &angles.directionSteppingStart, &angles.directionSteppingEnd})
        *angle = toRadians(*angle);
}

/// In radians.
bool checkAngles(const Grid::ShieldInfo& a)
{
    // The end may equal the start, so a range can consist of a single angle: 0 to 0 passes. An end
    // equal to the limit is allowed as well.
    const auto isEnd = [](double start, double end, double most) { return end >= 0 && end <= most && start <= end; };
    // Here the limit itself is excluded: a start of pi is refused even if the end is pi too.
    const auto isStart = [](double start) { return start >= 0 && start < M_PI; };
    // The steppings must be positive. The range around the direction axis has to contain 0: in
    // degrees, -30 to 45 passes, while 10 to 45 is refused for its start. A NaN fails as well,
    // since each of these comparisons is false for it.
    return require(a.radianPolarStepping > 0, "degree polar has to be greater then zero") &&
           require(a.radianAzimuthalStepping > 0, "degree azimuthal has to be greater then zero") &&
           require(a.directionStepping > 0, "direction stepping has to be greater then zero!") &&
           require(isEnd(a.polarStart, a.polarEnd, M_PI),
                   "polar end should be <= PI and >= 0 and polar end > polar start") &&
           require(isStart(a.polarStart), "polar start should be >= 0 and <= PI and polar start < polar end") &&
           require(isEnd(a.azimuthalStart, a.azimuthalEnd, M_PI),
                   "azimuthal end should be <= PI and >= 0 and azimuthal end > azimuthal start") &&
           require(isStart(a.azimuthalStart),
                   "azimuthal start should be >= 0 and <= PI and azimuthal start < azimuthal end") &&
           require(isEnd(a.directionSteppingStart, a.directionSteppingEnd, M_PI / 2),
                   "direction end should be >= 0 and <= PI/2 and direction end > direction start") &&
           require(a.directionSteppingStart >= -M_PI / 2 && a.directionSteppingStart <= 0,
                   "direction start should be <= 0 and > -PI/2 and direction start < direction end");
}

/// What needs no look at the scene. Completes the angles.
bool check(Arguments& arguments)
{
    // Only whether the text is a number matters at this point; createJob() converts it again for
    // its value.
    bool isType = false;
    arguments.type.toInt(&isType);
    if (!require(arguments.names.size() == 2 || arguments.names.size() == 3,
                 "not enough names listed (static, mobil, (indentation))") ||
        !require(isType, "type not specified") ||
        !require(arguments.size >= 1 && arguments.size <= 100, "wrong size - (1-100)"))
        return false;
    // Has to come before checkAngles(), whose limits are in radians. Later users of the arguments,
    // such as the grid builder, get the converted angles.
    turnIntoRadians(arguments.angles);
    if (!checkAngles(arguments.angles) || !require(arguments.distance > 0, "distance has to be greater then 0") ||
        !require(arguments.parallel >= 0, "parallel has to be 0 or greater") ||
        !require(arguments.direction.size() == 3, "rotation direction has a wrong size"))
        return false;
    // Three elements are indexed below, which the size test above has made certain. The fourth
    // component is 0, as for a direction in homogeneous coordinates. The vector is not normalised
    // here: (0, 0, 2) passes, and (0, 0, 0) is refused.
    const std::vector<double>& direction = arguments.direction;
    arguments.angles.sphereDirection = {direction[0], direction[1], direction[2], 0};
    return require(arguments.angles.sphereDirection.length() != 0,
                   "your rotation direction points to nowhere... return");
}

/// Null, with a warning, when the scene does not allow it.
JobPointer createJob(const Arguments& arguments)
{
    const auto scene = _GlobalScene();
    // The names start with the static model, so the mover is the second one. check() has made sure
    // that both indices exist.
    const ElementHandle mover = scene->getSceneElement(arguments.names[1]);
    const ElementHandle resting = scene->getSceneElement(arguments.names[0]);
    if (!require(mover && resting, "selected model is not available") ||
        !require(mover != resting, "selected models must be different") ||
        !require(GridJob::canTry(mover, resting),
                 "the moving and static object can not be a part of a group and must be a model"))
        return nullptr;

    // A path may have left a group turned, and other machines have it as it is stored.
    zeb::scene::refitGroups({mover, resting});
    // Half the sum of the diameters is the sum of both radii, the distance between the centres
    // when the spheres touch. With diameters 40 and 20 and a size of 50, the radius is 60 * 0.5 *
    // 0.5 = 15. It is measured after the groups are refitted, so that it fits the models as they
    // will be used.
    const double radius =
        (mover->getBoundingSphereDiameter() + resting->getBoundingSphereDiameter()) * 0.5 * (arguments.size / 100.0);
    // Distance and offset come in the user's units and are converted, while the radius was
    // measured in the scene and must not be. value(2) yields an empty name when no plane was
    // given, where an index would be out of range.
    const GridPointer grid = GridBuilder::buildGrid(
        Grid::GridType(arguments.type.toInt()), radius, toSceneLength(*scene, arguments.distance),
        resting->getTransformMatrix(), resting, mover, toSceneLength(*scene, arguments.offset), arguments.angles, true,
        arguments.parallel, arguments.names.value(2));
    return std::make_shared<GridJob>(mover, resting, grid);
}

} // namespace

StartIndentation::StartIndentation()
    : Command(new CommandDescriptor("Calculate the maximal indentation for two groups or models", CommandName))
{
    m_ExecutionMode = Own;
    m_Abortable = true;

    // Callers pass their values in this order, and readArguments() reads them in it; a parameter
    // that is added, moved or removed here needs the same change there.
    ParameterSet set(0, QObject::tr("Path"));
    const auto addNumber = [&set](const char* name, const char* description) {
        set.addParameter(new Parameter<double>(name, description));
    };
    set.addParameter(new Parameter<QStringList>(QObject::tr("static name, mobile name, indentation plane name"),
                                                QObject::tr("static mobile indentationplane")));
    addNumber("distance between points of the grid", "distance");
    addNumber("polar angle stepping in degree", "polar angle stepping");
    addNumber("azimuthal angle stepping in degree", "azimuthal angle stepping");
    addNumber("polar angle start", "polar start");
    addNumber("polar angle end", "polar end");
    addNumber("azimuthal angle start", "azimuthal start");
    addNumber("azimuthal angle end", "azimuthal end");
    set.addParameter(
        new Parameter<std::vector<double>>(QObject::tr("normalised rotation direction"), QObject::tr("x y z")));
    set.addParameter(new Parameter<QString>("grid type", "type"));
    set.addParameter(new Parameter<int>("size to use in %(1-100)", "size"));
    addNumber("if a plane base approach is used, the offset to the plane, else 0", "offset");
    set.addParameter(
        new Parameter<int>("the number of parallel planes to the created plane in plane based mode", "parallel"));
    addNumber("the stepping for rotations around the direction axis", "direction stepping");
    addNumber("direction angle start (<=0)", "direction start");
    addNumber("direction angle end (>=0)", "direction end");
    getParameterSets() = {set};

    auto* const entry =
        new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Indentation"), 10, CommandName,
                                 QObject::tr("New grid job"), new QIcon(":/module_indentation/image/newgridjob.png"));
    // The entry keeps a pointer to this command, which therefore has to live as long as the entry
    // can be used.
    entry->setGUIOpenFunction([this](QAction* action, CommandGUIDescriptor* opened) { createDialog(action, opened); });
    getCommandGUIDescriptors().push_back(entry);
}

void StartIndentation::execute()
{
    Arguments arguments;
    if (!readArguments(getSelectedParameterSet(), arguments) || !check(arguments))
        return;
    // Made after the arguments have passed, so a mistyped command does not begin a run. It stays
    // alive until the function ends, and so throughout startJob().
    JobRun run(*this);
    // If the run did not come about, the job stays null and createJob() is not called, which could
    // otherwise refit groups in the scene.
    const JobPointer job = run ? createJob(arguments) : nullptr;
    if (!job)
        return;
    // Follows the last test that can refuse the job, so that a refused one leaves no savepoint
    // behind. The run may have been stopped by the time this returns, hence the question after it.
    run.createSavepoint(QObject::tr("Indentation %1"));
    if (run.isStopped())
        return;
    // The old steps go only once nothing but the start of the job is left to do.
    Handler::getInstance()->deleteAllTimesteps();
    GridManager::getInstance()->startJob(job, run);
}

} // namespace zeb::commands::indentation
