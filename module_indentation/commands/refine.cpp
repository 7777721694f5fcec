/*
 * Registers a command that searches again around results of a grid job and stores what it finds as
 * a new job. execute() reads and checks the arguments, finds the job, chooses the results to start
 * from and leaves the rounds to refine(). Each round tries one grid per candidate in runRound(),
 * and the findings gathered in the Refinement lead to the next round. The user can stop between
 * these steps; what was found until then may still become a job.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_indentation/commands/require.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/indentationsettings.h"
#include "module_indentation/jobrun.h"
#include "module_indentation/moduleindentation.h"
#include "module_indentation/search/refinement.h"

using namespace zeb::indentation;
using namespace zeb::main;
using zeb::log::warn;

namespace zeb::commands::indentation {

namespace {

// Shown for both parameter sets.
constexpr char Help[] =
    "There are three primary parts of this parameterset: rotation to the former selected points with the rotation "
    "direction, self-rotation around the rotation direction and distance between the points. The stepping of each of "
    "this primary settings will be applied to a top result entry.The distance setting will be used of the former "
    "calculation, degree stepping can be changed here (also set to 0), and self rotation can be specified. Lets make "
    "a linear example to demonstrate the work between the parameters. Position is 0, distance is 0.5, distance "
    "multiplier is 2. So there will be a made a collision test for -1, -0.5, 0, 0.5, 1. The distance is multiplied "
    "by the multiplier and applied to the positions center. The same works for the two other primary values. The "
    "reduction value, will reduce the stepping value after each iteration. For example a distance value of 1 and "
    "distance reduction value of 0.2 will mean that after the first iteration, the distance value will be reduced by "
    "20 percent to 0.8.";

/// Refines the best results of a grid job, or those at given places of its sorted list, into a new job.
class Refine : public Command
{
public:
    // Offers both ways to call the command and puts it into the context menu of the grid jobs.
    Refine();
    void execute() override;

private:
    // The values serve as ids of the parameter sets and are compared with getSelectedID().
    enum SetID { All = 0, Predefined = 1 };

    // The values of one call. They are filled by position in readArguments(), so the members need
    // not follow the order of the parameters.
    struct Arguments
    {
        QString job;
        int rounds = 0;
        Refinement::Settings settings;
        /// Places in the sorted list of results; for predefined ones.
        std::vector<int> places;
    };

    static ParameterSet createSet(SetID id);
    /// With another text for the job.
    QString writeCommand(const QString& job) const;
    bool readArguments(Arguments& arguments) const;
    // No value means a bad index, about which the user was already warned. An empty list is a
    // different outcome and goes on to refine().
    std::optional<GridJob::Results> chooseResults(const GridJob& job, const Arguments& arguments) const;
    void refine(JobRun& run, const GridJob& job, const GridJob::Results& results, const Arguments& arguments);
    void runRound(JobRun& run, const GridJob& job, const GridSearch& search, Refinement& refinement, int round,
                  const Arguments& arguments);
};

// Its initialisation registers the command as a side effect; the value itself is not read here.
const bool isRegistered = ModuleIndentation::ModuleIndentationFactory::registerCommand<Refine>();

// Stops at the first rule that is broken, so the user gets one warning and not a list of them.
bool check(int rounds, const Refinement::Settings& settings)
{
    // A part of one, not a percentage: 0.2 passes, while 1 and 20 do not. NaN fails as well, since
    // both comparisons are false for it.
    const auto isReduction = [](double part) { return part >= 0 && part < 1; };
    return require(rounds >= 1, "iterations have to be at least 1") &&
           require(settings.degreeStepping >= 0, "start degree has to be >= 0") &&
           require(isReduction(settings.degreeReduction), "degree reduction has to be >= 0 and < 1") &&
           require(isReduction(settings.distanceReduction), "distance reduction has to be >= 0 and < 1") &&
           require(isReduction(settings.selfReduction), "self degree reduction has to be >= 0 and < 1") &&
           require(settings.mostCandidates >= 1, "top usage has to be >= 1") &&
           require(settings.distanceMultiplier >= 1, "distance multiplier to be >= 1") &&
           require(settings.degreeMultiplier >= 0, "degree multiplier has to be >= 0") &&
           require(settings.selfMultiplier >= 1, "self degree multiplier has to be >= 1");
}

/// Whether both still move on their own. A loaded job may name elements that there never were.
bool checkElements(const GridJob& job)
{
    // The test for null has to come first: canTry() is not called unless both elements are there.
    return require(job.getMovingElement() && job.getStaticElement(), "selected model is not available") &&
           require(GridJob::canTry(job.getMovingElement(), job.getStaticElement()),
                   "the moving and static object can not be a part of a group and must be a model");
}

std::vector<Finding> tryOut(JobRun& run, const GridSearch& search, const GridPointer& grid)
{
    // Queue and findings belong to this one grid, so every call starts with all positions of the
    // grid still to be tried.
    PositionQueue queue(grid->getPositions().size());
    Findings findings;
    search.run(grid, queue, findings, run.createHooks(grid));
    return findings.inOrder();
}

// Takes the outcome by value to move its results into the job instead of copying them. The results
// have to be set before they can be trimmed. Rounds count from 0, so the second one gives a name
// starting with "Iteration: 1 ".
JobPointer createJob(const GridJob& refined, Refinement::Outcome outcome, int round)
{
    const auto job = std::make_shared<GridJob>(refined, outcome.grid);
    job->setResults(std::move(outcome.results));
    job->trimResults();
    job->setName(QString("Iteration: %1 ").arg(round) + job->getName());
    return job;
}

/// A job is listed where the user may not look; he stands at the results of the former one.
void tellOf(const JobRun& run, const GridJob& job, GridJob& refined)
{
    Overseer::getOutputConsole()->appendText(
        QObject::tr("The refinement of \"%1\" is done: \"%2\"").arg(job.getName(), refined.getName()));
    run.showResults(refined);
}

Refine::Refine()
    : Command(new CommandDescriptor("Refines a gridjob", "refine"))
{
    m_ExecutionMode = Own;
    m_Abortable = true;
    getParameterSets() = {createSet(All), createSet(Predefined)};
    getCommandGUIDescriptors().push_back(
        new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "gridjobs", 0, "refine", "Refine", nullptr));
}

// The order of the parameters is a contract: readArguments() fetches them in this order, and
// writeCommand() takes the first one for the job. A parameter put in between has to be added at
// the same place there.
ParameterSet Refine::createSet(SetID id)
{
    ParameterSet set(id, id == All ? "Refine all" : "Refine predefined points");
    set.setShortHelp(Help);
    // Without a value the parameter gets no default for the GUI, as with the job and the list of
    // places.
    const auto add = [&set](AbstractParameter* parameter, const char* value = nullptr) {
        if (value)
            parameter->setDefaultParameterForDefaultGUI(value);
        set.addParameter(parameter);
    };
    const auto addInteger = [&add](const char* name, const char* description, const char* value) {
        add(new Parameter<int>(name, description), value);
    };
    const auto addReal = [&add](const char* name, const char* description, const char* value) {
        add(new Parameter<double>(name, description), value);
    };
    add(new Parameter<QString>("gridjob name",
                               "the name of the gridjob to refine, or its number, where the last one is 0"));
    addInteger("max iterations", "the number of iterations to use for refinment", "2");
    addReal("degree stepping", "degrees to step from the current rotation", "5");
    addReal("degree reduction", "degree reduction per iteration step in %", "0.2");
    addReal("self degree stepping", "stepping for self rotation", "2");
    addReal("self degree reduction", "degree reduction per iteration step in %", "0.2");
    addReal("distance reduction", "distance reduction per iteration step in %", "0.5");
    addInteger("top usage", "the number of used top values", "5");
    // The names differ between the sets, but the place is the same in both.
    addInteger(id == All ? "distance multiplier" : "distance multiplie",
               "the number of times to use the distance as radius", "2");
    addInteger("degree multiplier", "the number of times to use the degree for the direction shield", "2");
    addInteger(id == All ? "self degree multiplier" : "self degree multipliers",
               "the number of times to use the degree for self rotation", "2");
    // Comes twelfth, after the eleven parameters shared by both sets. That is the index 11 in
    // readArguments().
    if (id == Predefined)
        add(new Parameter<std::vector<int>>("index entries in the result list", "entries"));
    return set;
}

// Fills the arguments from the selected set. When it returns false, a warning has been given and
// the arguments may be filled in part.
bool Refine::readArguments(Arguments& arguments) const
{
    Refinement::Settings& s = arguments.settings;
    const ParameterSet* const set = getSelectedParameterSet();
    // Same order as in createSet(). The places are asked for only in the predefined set, as the
    // other one has no parameter at index 11.
    const bool areRead = readParameters(set, arguments.job, arguments.rounds, s.degreeStepping, s.degreeReduction,
                                        s.selfStepping, s.selfReduction, s.distanceReduction, s.mostCandidates,
                                        s.distanceMultiplier, s.degreeMultiplier, s.selfMultiplier) &&
                         (getSelectedID() == All || readParameter(set, 11, arguments.places));
    // The rules are checked only after everything was read, so a failed reading does not cause a
    // second warning about values that were not set.
    return require(areRead, "Parameter failure") && check(arguments.rounds, s);
}

std::optional<GridJob::Results> Refine::chooseResults(const GridJob& job, const Arguments& arguments) const
{
    // Places refer to this sorted order, not to the order in which the job keeps its results.
    const GridJob::Results sorted = job.getSortedResults();
    if (getSelectedID() == All)
        return sorted;
    GridJob::Results chosen;
    // With 5 results the places 0 to 4 are valid; -1 and 5 are not. The sign is tested before the
    // cast, which would turn -1 into a huge number. One bad place rejects the whole choice, and a
    // place given twice is taken twice.
    for (const int place : arguments.places) {
        if (!require(place >= 0 && std::size_t(place) < sorted.size(), "index not found"))
            return std::nullopt;
        chosen.push_back(sorted[place]);
    }
    return chosen;
}

// Does all that can fail for wrong input before the savepoint is created, so a refused call leaves
// none behind.
void Refine::execute()
{
    Arguments arguments;
    if (!readArguments(arguments))
        return;
    JobRun run(*this);
    if (!run)
        return;
    const JobPointer job = GridManager::getInstance()->findGridJob(arguments.job);
    if (!require(job != nullptr, "job not found") || !checkElements(*job))
        return;
    const std::optional<GridJob::Results> results = chooseResults(*job, arguments);
    if (!results)
        return;
    // The last job has the number 0, so the number is taken before the refinement adds further
    // jobs and shifts it.
    const QString number = QString::number(GridManager::getInstance()->getNumber(job));
    // Comes before refine(), which changes the scene and the list of jobs.
    run.createSavepoint("Indentation Refine %1");
    if (!run.isStopped())
        refine(run, *job, *results, arguments);
    // The jobs of a macro get other names when it runs.
    if (!isAborted())
        MacroRecorder::Run::replace(writeCommand(number), false);
}

// Builds the call from the selected parameters and puts the given text in place of the first one,
// which is the job in both sets.
QString Refine::writeCommand(const QString& job) const
{
    QStringList texts;
    for (AbstractParameter* const parameter : getSelectedParameterSet()->getParameterList())
        texts << parameter->toString();
    texts.front() = job;
    return getName() + '(' + texts.join(',') + ')';
}

// Runs the rounds and turns their findings into jobs. By default each successful round gives a
// job; with the setting for the last result only, one job is made at the end. A round without
// findings ends the refinement.
void Refine::refine(JobRun& run, const GridJob& job, const GridJob::Results& results, const Arguments& arguments)
{
    GridManager& manager = *GridManager::getInstance();
    // Remembered to notice in keep() that the manager has changed in the meantime, in which case
    // no job is made from the old elements.
    const unsigned generation = manager.getGeneration();
    const bool keepsOnlyLast = settings::ShowOnlyLastRefineResult.read();
    run.lock();
    manager.removeSceneGrids();
    // One search serves all rounds; each brings only new grids to it.
    const GridSearch search(job);
    Refinement refinement(arguments.settings, job.getGrid(), search.getRestingTransform(), results);
    JobPointer refined;
    // Makes a job of the state after a round, merged down to the limit of results. When several
    // rounds are kept, refined ends up as the job of the last one.
    const auto keep = [&](const Refinement& done, int round) {
        // Without the elements there is no job.
        if (manager.getGeneration() != generation)
            return;
        refined = createJob(job, done.merge(search, GridJob::getLimit()), round);
        manager.addGridJob(refined);
    };
    // Its job is only made when no later round finds anything.
    std::optional<Refinement> former;
    // Lives outside the loop because the number is needed afterwards for the job of the former
    // round.
    int round = 0;
    for (; round < arguments.rounds && !run.isStopped(); ++round) {
        runRound(run, job, search, refinement, round, arguments);
        // A stopped round may also have found nothing, but that says nothing about contacts, so it
        // gives no warning.
        if (!refinement.hasFound()) {
            if (!run.isStopped())
                warn(QString("no contact was found in iteration %1").arg(round));
            break;
        }
        // With 3 rounds and only the last to be kept, rounds 0 and 1 leave a copy here, and round
        // 2 is kept at once. If round 2 finds nothing, the copy of round 1 becomes the job. The
        // copy is dropped first so that an older round cannot follow a newer one into the list.
        former.reset();
        if (keepsOnlyLast && round + 1 < arguments.rounds && !run.isStopped())
            former.emplace(refinement);
        else
            keep(refinement, round);
        // Has to come after the state was kept or copied, as it prepares the same object for other
        // candidates.
        refinement.beginNextRound();
    }
    // Whether the loop ended by a break or by a stop, round is then one past the round that was
    // copied. After a break in round 2 the copy is that of round 1.
    if (former)
        keep(*former, round - 1);
    // No job may have been made, or it may have left the manager again; then there is nothing to
    // show.
    if (refined && manager.hasGridJob(refined))
        tellOf(run, job, *refined);
}

// Tries the candidates one after the other and adds their findings to the refinement. A stop drops
// the candidate at hand but keeps those already added.
void Refine::runRound(JobRun& run, const GridJob& job, const GridSearch& search, Refinement& refinement, int round,
                      const Arguments& arguments)
{
    for (std::size_t i = 0; i < refinement.countCandidates() && !run.isStopped(); ++i) {
        updateText(QString("iteration: %1, subiteration: %2").arg(round).arg(i));
        const GridPointer grid = refinement.createGrid(i);
        // Exists only to show the grid while it is tried. It is not added to the manager and ends
        // with this pass.
        GridJob shown(job, grid);
        shown.showSceneGrid();
        std::vector<Finding> found = tryOut(run, search, grid);
        // A part of them would say nothing about the candidate.
        if (run.isStopped())
            return;
        // The grid goes along with its findings, which are moved and not to be used here any more.
        refinement.add(grid, std::move(found));
        updateProcessed(int(100 * (round + 1ll) * (i + 1) / arguments.rounds / arguments.settings.mostCandidates));
    }
}

} // namespace

} // namespace zeb::commands::indentation
